import { Image } from 'expo-image'
import { StyleSheet, View } from 'react-native'
import Svg, { Circle, Path, Rect } from 'react-native-svg'
import { Text } from '../../ui/Text'
import { avatarLook } from './avatarLook'

type ChatAvatarProps = {
  name?: string | null
  url?: string | null
  size?: number
  square?: boolean
  /** Without a picture of its own it has the picture of all groups. */
  group?: boolean
}

/** The avatar of people and groups wherever they talk. */
export function ChatAvatar({
  name,
  url,
  size = 44,
  square = false,
  group = false,
}: ChatAvatarProps) {
  const shape = {
    width: size,
    height: size,
    borderRadius: square ? Math.round(size * 0.22) : size / 2,
  }
  if (url) {
    return <Image source={{ uri: url }} recyclingKey={url} style={[styles.picture, shape]} alt="" />
  }
  if (group) {
    return (
      <View style={[styles.clip, shape]}>
        <GroupPicture size={size} />
      </View>
    )
  }
  const { color, letter } = avatarLook(name)
  return (
    <View aria-hidden style={[styles.clip, shape, { backgroundColor: color }]}>
      <Text allowFontScaling={false} style={[styles.letter, { fontSize: size * 0.4 }]}>
        {letter}
      </Text>
    </View>
  )
}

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
  clip: { alignItems: 'center', justifyContent: 'center', overflow: 'hidden' },
  letter: { color: '#fff', fontWeight: '700' },
})
