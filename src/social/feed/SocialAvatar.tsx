/*
 * Shows the picture at url, or a drawn Avatar when there is none or it fails to load.
 */
import { Image } from 'expo-image'
import { useState } from 'react'
import { Avatar } from '../../ui/Avatar'
import { useTheme } from '../../ui/theme'

type Props = { url?: string | null; seed: string; size?: number }

/** A user's picture, else the drawn one. */
export function SocialAvatar({ url, seed, size = 36 }: Props) {
  const { color } = useTheme()
  // Holds the url that failed and not a flag: after 'a' breaks, a new url 'b' is still tried.
  const [brokenUrl, setBrokenUrl] = useState<string>()
  if (!url || url === brokenUrl) return <Avatar seed={seed} size={size} />
  return (
    <Image
      source={{ uri: url }}
      recyclingKey={url}
      cachePolicy="memory-disk"
      onError={() => setBrokenUrl(url)}
      style={{ width: size, height: size, borderRadius: size / 2, backgroundColor: color.surface2 }}
    />
  )
}
