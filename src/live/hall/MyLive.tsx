/*
 * Shows the signed-in user's schedules and past rooms, with buttons to enter, start or cancel a
 * schedule. The two lists load separately, and either one is displayed without waiting for the
 * other. Changes go through the useLive store, while the lists come from their own requests, so a
 * cancel or a failed start has to reload them here.
 */
import { useNavigation } from '@react-navigation/native'
import { ScrollView, StyleSheet } from 'react-native'
import { requireLogin } from '../../account/requireLogin'
import { useSession } from '../../account/session'
import { Live } from '../../api/live'
import { useT } from '../../i18n/i18n'
import { askToConfirm } from '../../ui/dialogs'
import { EmptyState, ErrorState } from '../../ui/EmptyState'
import { HeaderIcon, Screen } from '../../ui/headers'
import { PillButton } from '../../ui/PillButton'
import { PullToRefresh } from '../../ui/PullToRefresh'
import { Spinner } from '../../ui/ScreenFrame'
import { Heading } from '../../ui/Text'
import { S } from '../../ui/theme'
import { toast } from '../../ui/toast'
import { answerOf, useFreshLoad } from '../../ui/useLoad'
import { useNow } from '../../ui/useNow'
import { useLive } from '../useLive'
import { HistoryCard } from './HistoryCard'
import { ScheduleRow } from './ScheduleRow'
import { scheduleState } from './scheduleState'
import { useStartSchedule } from './useStartSchedule'

/** The user's scheduled and past rooms. */
export function MyLive() {
  const t = useT()
  const { navigate } = useNavigation()
  const userId = useSession(({ user }) => user?.id)
  const create = (
    <HeaderIcon
      icon="plus"
      label={t('开播')}
      onPress={() => requireLogin() && navigate('CreateRoom')}
    />
  )
  // The key remounts Rooms when the account changes, so no component state passes from one user to
  // the next.
  return (
    <Screen title={t('我的直播')} right={create}>
      {userId ? (
        <Rooms key={userId} />
      ) : (
        <EmptyState action={t('登录 / 注册')} onPress={requireLogin} />
      )}
    </Screen>
  )
}

function Rooms() {
  const t = useT()
  const { navigate } = useNavigation()
  const upcoming = useFreshLoad('schedules', Live.mySchedules)
  const past = useFreshLoad('history', Live.myHistory)
  // Undefined means no answer yet and draws nothing under the heading; an empty array draws the
  // empty text. Cancelled entries go first, so a list of nothing else counts as empty.
  const schedules = answerOf(upcoming.load)?.schedules?.filter(
    ({ status }) => status !== 'cancelled',
  )
  const history = answerOf(past.load)?.rooms
  const now = useNow()
  // The inner `void` drops the array of results, so that `load` resolves to nothing.
  const load = async () => void (await Promise.all([upcoming.retry(), past.retry()]))
  const start = useStartSchedule(() => void load())

  async function cancel(id: number) {
    const options = { style: 'destructive' } as const
    if (!(await askToConfirm(t('取消预约'), t('确定取消这场预约?'), t('确定'), options))) return
    if (!(await useLive.getState().cancelSchedule(id))) toast(t('操作失败,请重试'))
    // Runs after a success and after a failure; without it a cancelled row would stay until
    // another load.
    void load()
  }

  if (!schedules && !history) {
    // One list still loading is enough for the spinner. The error needs both to have ended without
    // an answer.
    if ([upcoming, past].some((list) => list.load.status === 'loading')) return <Spinner />
    return <ErrorState onRetry={load} />
  }
  return (
    <ScrollView
      contentContainerStyle={styles.page}
      refreshControl={<PullToRefresh reload={load} />}
    >
      <Heading style={[S.heading, { marginTop: 10 }]}>{t('我的预约')}</Heading>
      {schedules?.length === 0 && (
        <EmptyState
          text={t('暂无预约,去预约一场直播')}
          action={t('开播')}
          onPress={() => navigate('CreateRoom')}
        />
      )}
      {schedules?.map((schedule) => {
        const { id, roomCode } = schedule
        // With `now` at 1,000,000 ms, a schedule for second 1300 is due (1000 + 300) and can be
        // started, while one for second 1301 is waiting and can just be cancelled.
        const state = scheduleState(schedule, now)
        // 'live' already implies a room code; the second check narrows its type for `navigate`.
        return (
          <ScheduleRow key={id} schedule={schedule}>
            {state === 'live' && roomCode ? (
              <PillButton
                label={t('进入')}
                onPress={() => navigate('LiveRoom', { code: roomCode })}
              />
            ) : (
              <>
                {state === 'due' && <PillButton label={t('开播')} onPress={() => start(id)} />}
                <PillButton quiet label={t('取消')} onPress={() => void cancel(id)} />
              </>
            )}
          </ScheduleRow>
        )
      })}
      <Heading style={[S.heading, { marginTop: 10 }]}>{t('历史直播')}</Heading>
      {history?.length === 0 && <EmptyState text={t('还没有已结束的直播')} />}
      {history?.map((room) => (
        <HistoryCard key={room.code} room={room} />
      ))}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  page: { gap: 10, paddingHorizontal: 16, paddingBottom: 32 },
})
