/*
 * Lays out a schedule as a row with the host's avatar, the title, and the time with the number of
 * reminders. The caller passes the buttons as children, so the row holds no rule about who may do
 * what.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { LiveSchedule } from '../../api/live'
import { formatShortDateTime } from '../../format/times'
import { useT } from '../../i18n/i18n'
import { OneLine } from '../../ui/Text'
import { color, inRow, S } from '../../ui/theme'
import { useToday } from '../../ui/useNow'
import { LiveAvatar } from '../ui/LiveAvatar'

type Props = {
  schedule: LiveSchedule
  /** Buttons. */
  children: ReactNode
}

/** A scheduled room. */
export function ScheduleRow({ schedule, children }: Props) {
  const t = useT()
  const today = useToday()
  // `scheduledAt` is in seconds and Date takes milliseconds, hence the factor below: 1300 becomes
  // 1,300,000. A missing count is shown as 0.
  const { hostUserId, hostAvatar, title, scheduledAt, remindCount = 0 } = schedule
  return (
    <View style={styles.row} testID={`schedule-${schedule.id}`}>
      <LiveAvatar userId={hostUserId} uri={hostAvatar} size={40} />
      <View style={{ flex: 1 }}>
        <OneLine style={S.name}>{title}</OneLine>
        <OneLine style={styles.about}>
          {`${formatShortDateTime(new Date(scheduledAt * 1000), today)} · ${remindCount} ${t('人预约')}`}
        </OneLine>
      </View>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { ...inRow, gap: 10, padding: 12, borderRadius: 14, backgroundColor: color.surface },
  about: { marginTop: 2, fontSize: 12, color: color.muted },
})
