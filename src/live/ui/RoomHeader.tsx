import { Pressable, StyleSheet, View } from 'react-native'
import { Text } from '../../ui/Text'
import { type Palette, theme } from '../../ui/theme'
import { LiveGlyph, type LiveGlyphName } from './LiveGlyph'
import type { Lookup } from './names'

type Props = {
  title: string
  /** How many are there; unknown before one is let in. */
  online?: number
  c: Palette
  t: Lookup
  /** Light on a picture. */
  wall?: boolean
  onClose: () => void
  onMinimize?: () => void
  onShare?: () => void
  onPressOnline?: () => void
}

export function RoomHeader(props: Props) {
  const { title, online, c, t, wall = false, onClose, onMinimize, onShare, onPressOnline } = props
  const shadow = wall && styles.shadow
  const button = (name: LiveGlyphName, label: string, onPress: () => void) => (
    <Pressable
      role="button"
      aria-label={label}
      hitSlop={8}
      onPress={onPress}
      style={[styles.button, { backgroundColor: wall ? 'rgba(0,0,0,0.32)' : c.surface2 }]}
    >
      <LiveGlyph name={name} size={18} color={wall ? '#fff' : c.text} />
    </Pressable>
  )

  return (
    <View style={styles.row}>
      {onMinimize && button('minimize', t('最小化'), onMinimize)}
      <View style={{ flex: 1, alignItems: 'flex-start' }}>
        <Text numberOfLines={1} style={[styles.title, shadow, { color: wall ? '#fff' : c.text }]}>
          {title}
        </Text>
        {online !== undefined && (
          <Pressable
            role="button"
            hitSlop={6}
            disabled={!onPressOnline}
            onPress={onPressOnline}
            style={styles.online}
          >
            <LiveGlyph name="users" size={13} color={wall ? 'rgba(255,255,255,0.85)' : c.muted} />
            <Text
              style={[styles.count, shadow, { color: wall ? 'rgba(255,255,255,0.85)' : c.muted }]}
            >
              {`${online} ${t('在线')}`}
            </Text>
          </Pressable>
        )}
      </View>
      {onShare && button('share', t('分享'), onShare)}
      {button('close', t('关闭'), onClose)}
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 14,
    paddingVertical: 8,
  },
  button: {
    width: 34,
    height: 34,
    borderRadius: 17,
    alignItems: 'center',
    justifyContent: 'center',
  },
  title: { fontFamily: theme.ff.bold, fontSize: 16, lineHeight: 22 },
  online: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  count: { fontSize: 12 },
  shadow: { textShadowColor: 'rgba(0,0,0,0.45)', textShadowRadius: 4 },
})
