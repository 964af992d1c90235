/*
 * Lists the schedules in the useLive store, each with a button that suits the viewer and the time.
 * It doesn't load them on mount: LiveTab fills the store, and a failed start reloads it from here.
 */
import { useNavigation } from '@react-navigation/native'
import { StyleSheet, View } from 'react-native'
import { requireLogin } from '../../account/requireLogin'
import type { LiveSchedule } from '../../api/live'
import { useT } from '../../i18n/i18n'
import { PillButton } from '../../ui/PillButton'
import { Heading } from '../../ui/Text'
import { S } from '../../ui/theme'
import { useNow } from '../../ui/useNow'
import { useAttempt } from '../room/useAttempt'
import { useMyId } from '../room/useMe'
import { useLive } from '../useLive'
import { ScheduleRow } from './ScheduleRow'
import { scheduleState } from './scheduleState'
import { useStartSchedule } from './useStartSchedule'

/** Scheduled rooms, shown above the live ones. */
export function Upcoming() {
  const t = useT()
  const upcoming = useLive((live) => live.upcoming)
  // Both headings go as well, since the second one just separates the schedules from the live
  // rooms below.
  if (upcoming.length === 0) return null
  return (
    <View style={styles.list}>
      <Heading style={[S.heading, { marginTop: 6 }]}>{t('预告')}</Heading>
      {upcoming.map((schedule) => (
        <ScheduleRow key={schedule.id} schedule={schedule}>
          <Deed schedule={schedule} />
        </ScheduleRow>
      ))}
      <Heading style={[S.heading, { marginTop: 6 }]}>{t('正在直播')}</Heading>
    </View>
  )
}

function Deed({ schedule }: { schedule: LiveSchedule }) {
  const t = useT()
  const { navigate } = useNavigation()
  const myId = useMyId()
  const attempt = useAttempt()
  const start = useStartSchedule(() => void useLive.getState().loadUpcoming())
  const { id, roomCode, hostUserId, reminded = false } = schedule
  const state = scheduleState(schedule, useNow())

  // Comes before the check for the host, so that hosts too can enter their running room instead of
  // getting a button to start it.
  if (state === 'live' && roomCode) {
    return <PillButton label={t('进入')} onPress={() => navigate('LiveRoom', { code: roomCode })} />
  }
  if (hostUserId === myId) {
    // A host who is too early is sent to MyLive, where the schedule can be cancelled.
    return state === 'due' ? (
      <PillButton label={t('开播')} onPress={() => start(id)} />
    ) : (
      <PillButton quiet label={t('我的', '我的直播')} onPress={() => navigate('MyLive')} />
    )
  }
  return (
    <PillButton
      quiet={reminded}
      label={t(reminded ? '已预约' : '提醒我')}
      onPress={() => {
        // Sends the opposite of the displayed state, so one button both sets and removes the
        // reminder. Nothing is sent unless requireLogin lets the user pass.
        if (requireLogin()) void attempt(useLive.getState().remindSchedule(id, !reminded))
      }}
    />
  )
}

const styles = StyleSheet.create({
  list: { gap: 8, paddingHorizontal: 16 },
})
