/*
 * Shows a round picture from a url, and falls back to an avatar drawn from the seed if there is no
 * url or it fails to load.
 */
import { Image } from 'expo-image'
import { useState } from 'react'
import { Avatar } from '../../ui/Avatar'

const SIZE = 56

/** The picture that the user chose, else the drawn one. */
export function ProfilePicture({ url, seed }: { url?: string | null; seed: string }) {
  // Remembers which url failed instead of a plain flag, so a new url gets its own attempt.
  const [brokenUrl, setBrokenUrl] = useState<string>()
  if (!url || url === brokenUrl) return <Avatar seed={seed} size={SIZE} />
  return (
    <Image
      source={url}
      onError={() => setBrokenUrl(url)}
      style={{ width: SIZE, height: SIZE, borderRadius: SIZE / 2 }}
    />
  )
}
