/*
 * Draws the title of a room with the number of people below it, between round buttons. The
 * optional handlers decide what is there: without `onMinimize` or `onShare` the button is missing,
 * while the close button is always shown.
 */
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { disc, ff, inRow } from '../../ui/theme'
import { LiveGlyph, type LiveGlyphName } from './LiveGlyph'

type Props = {
  /**
   * Kept on one line, in the space left between the buttons.
   */
  title: string
  /** The number of people, known after joining. */
  online?: number
  onClose: () => void
  onMinimize?: () => void
  onShare?: () => void
  /**
   * Without it the number is still shown but cannot be pressed.
   */
  onPressOnline?: () => void
}

/** The header of a room, in light colors on the cover. */
export function RoomHeader(props: Props) {
  const { title, online, onClose, onMinimize, onShare, onPressOnline } = props
  const t = useT()
  // A plain function and not a component: a component defined here would be a new type on each
  // render, and React would mount its buttons anew.
  const button = (name: LiveGlyphName, label: string, onPress: () => void) => (
    <Touch aria-label={label} hitSlop={8} onPress={onPress} style={styles.button}>
      <LiveGlyph name={name} size={18} />
    </Touch>
  )

  return (
    <View style={styles.row}>
      {onMinimize && button('minimize', t('最小化'), onMinimize)}
      <View style={{ flex: 1, alignItems: 'flex-start' }}>
        <OneLine style={styles.title}>{title}</OneLine>
        {online !== undefined && (
          <Touch
            hitSlop={6}
            disabled={!onPressOnline}
            onPress={onPressOnline}
            style={styles.online}
          >
            <LiveGlyph name="users" size={13} color={TEXT_COLOR} />
            <Text style={styles.count}>{`${online} ${t('在线')}`}</Text>
          </Touch>
        )}
      </View>
      {onShare && button('share', t('分享'), onShare)}
      {button('close', t('关闭'), onClose)}
    </View>
  )
}

/**
 * `RoomHeader` reads this only when it renders, but `styles` reads it while the module loads, so
 * it must stay above `styles`.
 */
const TEXT_COLOR = 'rgba(255,255,255,0.85)'
const onPicture = { textShadowColor: 'rgba(0,0,0,0.45)', textShadowRadius: 4 } as const

const styles = StyleSheet.create({
  row: { ...inRow, gap: 10, paddingHorizontal: 14, paddingVertical: 8 },
  button: { ...disc(34), backgroundColor: 'rgba(0,0,0,0.32)' },
  title: { ...onPicture, fontFamily: ff.bold, fontSize: 16, lineHeight: 22, color: '#fff' },
  online: { ...inRow, gap: 4 },
  count: { ...onPicture, fontSize: 12, color: TEXT_COLOR },
})
