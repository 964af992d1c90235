/*
 * Shows the picture at `avatarUrl`, and falls back to an avatar seeded by `userId` if the URL is
 * missing, empty or failed to load.
 */
import { Image } from 'expo-image'
import { useState } from 'react'
import { View } from 'react-native'
import { Avatar } from './Avatar'
import { color, disc } from './theme'

type Props = {
  person: { userId?: number; avatarUrl?: string | null }
  size?: number
}

/** A user's picture, or a generated one. Use it wherever users are displayed. */
export function PersonAvatar({ person: { userId, avatarUrl }, size = 36 }: Props) {
  // Keeps the failed URL instead of a flag, so a list row reused for another person tries that
  // person's picture.
  const [brokenUrl, setBrokenUrl] = useState<string>()
  if (!avatarUrl || avatarUrl === brokenUrl) {
    return (
      <View aria-hidden>
        <Avatar colored seed={userId} size={size} />
      </View>
    )
  }
  return (
    <Image
      source={{ uri: avatarUrl }}
      recyclingKey={avatarUrl}
      cachePolicy="memory-disk"
      onError={() => setBrokenUrl(avatarUrl)}
      alt=""
      style={{ ...disc(size), backgroundColor: color.surface2 }}
    />
  )
}
