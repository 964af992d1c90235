/*
 * Picks one of three pictures: the person's avatar, the group's own image, or a drawn placeholder.
 * Callers that pass no `person` get the group form.
 */
import { Image } from 'expo-image'
import { StyleSheet, View } from 'react-native'
import { Circle, Path, Rect, Svg } from '../../platform/svg'
import { PersonAvatar } from '../../ui/PersonAvatar'

type Props = {
  /** The other person in a direct chat; groups have none. */
  person?: { userId?: number; avatarUrl?: string | null }
  /**
   * For a person, this wins over the avatar in `person`.
   */
  url?: string | null
  size?: number
}

/** The avatar of a chat: square for groups, round for people. */
export function ChatAvatar({ person, url, size = 44 }: Props) {
  if (person) {
    return <PersonAvatar person={{ ...person, avatarUrl: url || person.avatarUrl }} size={size} />
  }
  // The corners grow with the size: 44 gives 9.68, rounded to 10, and 36 gives 8.
  const shape = { width: size, height: size, borderRadius: Math.round(size * 0.22) }
  if (url) {
    // The recycling key makes a reused image view drop the previous picture when the address
    // changes.
    return <Image source={{ uri: url }} recyclingKey={url} style={[styles.picture, shape]} alt="" />
  }
  return (
    <View style={[styles.clip, shape]}>
      <GroupPicture size={size} />
    </View>
  )
}

/**
 * Drawn on a 44 by 44 grid that the view box scales to `size`. Its background has square corners;
 * the parent's clipping rounds them.
 */
function GroupPicture({ size }: { size: number }) {
  return (
    <Svg width={size} height={size} viewBox="0 0 44 44" aria-hidden>
      <Rect width={44} height={44} fill="#DCEBFB" />
      <Circle cx={29.5} cy={17} r={4.6} fill="#8FC3F7" />
      <Path d="M22 33c0-5.4 3-9 7.5-9s7.5 3.6 7.5 9z" fill="#8FC3F7" />
      <Circle cx={18} cy={16} r={5.8} fill="#0E86F7" />
      <Path d="M8 34c0-6.6 4-11 10-11s10 4.4 10 11z" fill="#0E86F7" />
    </Svg>
  )
}

const styles = StyleSheet.create({
  picture: { backgroundColor: 'rgba(128,140,160,0.16)' },
  clip: { overflow: 'hidden' },
})
