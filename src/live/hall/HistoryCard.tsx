/*
 * Renders a past room as a card with its title, start, duration and a grid of figures. Everything
 * comes from the `room` record except the user's id for the avatar and the current day for the
 * date format.
 */
import { StyleSheet, View } from 'react-native'
import type { LiveHistoryRoom } from '../../api/live'
import { formatShortDateTime } from '../../format/times'
import { fmtT, useT } from '../../i18n/i18n'
import { OneLine } from '../../ui/Text'
import { color, ff, inRow, S } from '../../ui/theme'
import { useToday } from '../../ui/useNow'
import { useMyId } from '../room/useMe'
import { LiveAvatar } from '../ui/LiveAvatar'

/** Statistics of one of the user's past rooms. */
export function HistoryCard({ room }: { room: LiveHistoryRoom }) {
  const t = useT()
  const today = useToday()
  const myId = useMyId()
  // Pairs of source text and value. The text also serves as the React key, so it must be unique.
  // `as const` keeps each pair a tuple, which the destructuring in the grid relies on.
  const stats = [
    ['累计参与', room.participants],
    ['公屏消息', room.messages],
    ['举手', room.hands],
    ['红包', room.redpackets],
    ['被领', room.redpacketClaims],
  ] as const
  // Drops the remaining seconds, and a missing duration counts as 0. For 3725 seconds this gives
  // 62 minutes, which the next line splits into 1 hour and 2 minutes; 59 seconds show as 0
  // minutes.
  const minutes = Math.floor((room.durationSec ?? 0) / 60)
  const [h, m] = [Math.floor(minutes / 60), minutes % 60]
  // Leaves the hours out when there are none. In that case `m` equals the whole number of minutes.
  const duration = h ? fmtT(t('{h}小时{m}分钟'), { h, m }) : fmtT(t('{n}分钟'), { n: m })

  // `startedAt` is in Unix seconds, hence the factor 1000 for `Date`. A figure that is undefined
  // shows as 0 through the default in the destructuring.
  return (
    <View style={styles.card} testID={`history-${room.code}`}>
      <View style={styles.head}>
        <LiveAvatar userId={myId ?? 0} uri={room.coverUrl} size={34} />
        <View style={{ flex: 1 }}>
          <OneLine style={S.name}>{room.title}</OneLine>
          <OneLine style={styles.about}>
            {`${formatShortDateTime(new Date(room.startedAt * 1000), today)} · ${t('时长')} ${duration}`}
          </OneLine>
        </View>
      </View>
      <View style={styles.figures}>
        {stats.map(([label, value = 0]) => (
          <View key={label} style={styles.figure}>
            <OneLine fit={0.6} style={styles.value}>
              {value}
            </OneLine>
            <OneLine fit={0.7} style={styles.label}>
              {t(label)}
            </OneLine>
          </View>
        ))}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12, padding: 12, borderRadius: 14, backgroundColor: color.surface },
  head: { ...inRow, gap: 10 },
  about: { marginTop: 2, fontSize: 12, color: color.muted },
  figures: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  figure: {
    flexGrow: 1,
    flexBasis: '30%', // at most three in a row, for long words
    alignItems: 'center',
    paddingVertical: 8,
    paddingHorizontal: 3,
    borderRadius: 10,
    backgroundColor: color.surface2,
  },
  value: { fontFamily: ff.semi, fontSize: 16, color: color.text },
  label: { marginTop: 2, fontSize: 11, color: color.muted },
})
