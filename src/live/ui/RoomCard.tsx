/*
 * Draws one room as a card with two independent targets: the whole card opens the room, and the
 * code copies itself. The first target is an empty `Touch` stretched behind the content. The
 * content drawn over it lets touches through by `pointerEvents: 'none'`, and only the copy button
 * takes its own. Content added to the card needs the same setting, or it leaves a spot where a tap
 * does nothing.
 */
import { StyleSheet, View } from 'react-native'
import type { LiveRoomInfo } from '../../api/live'
import { useT } from '../../i18n/i18n'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, ff, inRow, theme } from '../../ui/theme'
import { SOCIAL } from '../socialColors'
import { LiveAvatar } from './LiveAvatar'
import { LiveGlyph } from './LiveGlyph'

type Props = {
  /**
   * An official room shows a badge in place of its code, so `onCopy` cannot be called for it. A
   * missing `online` counts as 0.
   */
  room: LiveRoomInfo
  /**
   * Decided by the caller. It adds the badge at the top and also changes the colors of the number
   * of people at the bottom.
   */
  hot: boolean
  /**
   * Called for taps on the card outside the copy button, including those on the title and the
   * badges.
   */
  onPress: () => void
  /** Copies the room's code. */
  onCopy: () => void
}

/** A room in the list. Cards in a row have the same height. */
export function RoomCard({ room, hot, onPress, onCopy }: Props) {
  const t = useT()
  return (
    <View style={styles.card}>
      {/* Below the copy button and not around it: screen readers ignore nested buttons. */}
      <Touch
        aria-label={room.title}
        testID={`room-${room.code}`}
        onPress={onPress}
        style={StyleSheet.absoluteFill}
      />
      <View style={styles.row}>
        <View style={[styles.badge, { backgroundColor: SOCIAL.liveBg }]}>
          <LiveGlyph name="wave" size={12} color={SOCIAL.liveText} />
          <OneLine style={[styles.badgeText, { color: SOCIAL.liveText }]}>{t('语音房')}</OneLine>
          {room.joinMode === 'password' && (
            <View role="img" aria-label={t('需要进入口令')}>
              <LiveGlyph name="lock" size={12} color={SOCIAL.liveText} />
            </View>
          )}
        </View>
        {hot && (
          <View style={[styles.badge, { backgroundColor: SOCIAL.hotBg }]}>
            <Text style={[styles.badgeText, { color: SOCIAL.hotText }]}>{t('热门')}</Text>
          </View>
        )}
      </View>

      <View style={{ pointerEvents: 'none' }}>
        <Text numberOfLines={2} style={styles.title}>
          {room.title}
        </Text>
      </View>

      {room.isOfficial ? (
        <View style={[styles.badge, { backgroundColor: color.primaryTint }]}>
          <Text style={[styles.badgeText, { color: color.blueInk }]}>{t('官方')}</Text>
        </View>
      ) : (
        <Touch aria-label={t('复制房号')} hitSlop={6} onPress={onCopy} style={styles.code}>
          <OneLine style={{ flexShrink: 1, fontSize: 12, color: color.muted }}>
            {`ID:${room.code}`}
          </OneLine>
          <LiveGlyph name="copy" size={12} color={color.muted} />
        </Touch>
      )}

      <View style={styles.row}>
        <LiveAvatar userId={room.hostUserId} uri={room.coverUrl} size={26} />
        <View style={[styles.badge, { backgroundColor: hot ? SOCIAL.smartBg : color.surface2 }]}>
          <OneLine style={[styles.badgeText, { color: hot ? SOCIAL.smartText : color.muted }]}>
            {`${room.online ?? 0} ${t('人参与')}`}
          </OneLine>
        </View>
      </View>
    </View>
  )
}

/**
 * `flex: 1` lets the cards of a row share its width. The title has a minimum height of 40, two
 * lines of 20, so that a short title does not move what is below it. Rows and badges pass touches
 * on to the `Touch` behind them.
 */
const styles = StyleSheet.create({
  card: {
    flex: 1,
    gap: 8,
    padding: 12,
    borderRadius: theme.radius.lg,
    borderWidth: 1,
    borderColor: color.cardBorder,
    backgroundColor: color.card,
  },
  row: {
    ...inRow,
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    gap: 6,
    pointerEvents: 'none',
  },
  badge: {
    ...inRow,
    flexShrink: 1,
    alignSelf: 'flex-start',
    gap: 4,
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderRadius: 999,
    pointerEvents: 'none',
  },
  badgeText: { flexShrink: 1, fontFamily: ff.bodySemi, fontSize: 11 },
  title: { fontFamily: ff.bodySemi, fontSize: 15, lineHeight: 20, minHeight: 40 },
  code: { ...inRow, alignSelf: 'flex-start', gap: 4, maxWidth: '100%', minHeight: 21 },
})
