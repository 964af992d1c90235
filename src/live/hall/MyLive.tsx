import { useFocusEffect, useNavigation } from '@react-navigation/native'
import { useCallback, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { requireLogin } from '../../account/requireLogin'
import { useSession } from '../../account/session'
import { Live, type LiveHistoryRoom, type LiveSchedule } from '../../api/live'
import { useT } from '../../i18n/i18n'
import { RefreshControl } from '../../platform/RefreshControl'
import { agrees } from '../../ui/dialogs'
import { HeaderIcon, SubHeader } from '../../ui/headers'
import { FailedNote, Note } from '../../ui/Note'
import { PillButton } from '../../ui/PillButton'
import { Spinner } from '../../ui/ScreenFrame'
import { Text } from '../../ui/Text'
import { S } from '../../ui/theme'
import { toast } from '../../ui/toast'
import { useNow } from '../../ui/useNow'
import { useLive } from '../useLive'
import { HistoryCard } from './HistoryCard'
import { ScheduleRow } from './ScheduleRow'
import { scheduleState } from './scheduleState'
import { useStartSchedule } from './useStartSchedule'

/** The lives that I scheduled, and how those I held went. */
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
  return (
    <View style={S.screen}>
      <SubHeader title={t('我的直播')} right={create} />
      {userId ? <Lives key={userId} /> : <Note action={t('登录 / 注册')} onPress={requireLogin} />}
    </View>
  )
}

/** Each list is null until it has arrived; what has arrived stays when a later load fails. */
type Lists = { schedules: LiveSchedule[] | null; history: LiveHistoryRoom[] | null }

function Lives() {
  const t = useT()
  const { navigate } = useNavigation()
  const [lists, setLists] = useState<Lists>({ schedules: null, history: null })
  const [isLoading, setLoading] = useState(true)
  const [isPulled, setPulled] = useState(false)
  const { schedules, history } = lists
  const now = useNow()

  const load = useCallback(async () => {
    setLoading(true)
    const [mine, past] = await Promise.all([
      Live.mySchedules().catch(() => null),
      Live.myHistory().catch(() => null),
    ])
    setLists((before) => ({
      schedules:
        mine?.schedules?.filter(({ status }) => status !== 'cancelled') ?? before.schedules,
      history: past?.rooms ?? before.history,
    }))
    setLoading(false)
  }, [])
  useFocusEffect(useCallback(() => void load(), [load]))
  const start = useStartSchedule(() => void load())

  async function reload() {
    setPulled(true)
    await load()
    setPulled(false)
  }

  async function cancel(id: number) {
    const look = { style: 'destructive' } as const
    if (!(await agrees(t('取消预约'), t('确定取消这场预约?'), t('确定'), look))) return
    if (!(await useLive.getState().cancelSchedule(id))) toast(t('操作失败,请重试'))
    void load()
  }

  if (!schedules && !history) {
    if (isLoading) return <Spinner />
    return <FailedNote onRetry={load} />
  }
  return (
    <ScrollView
      contentContainerStyle={styles.page}
      refreshControl={<RefreshControl refreshing={isPulled} onRefresh={reload} />}
    >
      <Text role="heading" style={[S.heading, { marginTop: 10 }]}>
        {t('我的预约')}
      </Text>
      {schedules?.length === 0 && (
        <Note
          text={t('暂无预约,去预约一场直播')}
          action={t('开播')}
          onPress={() => navigate('CreateRoom')}
        />
      )}
      {schedules?.map((schedule) => {
        const { id, roomCode } = schedule
        const state = scheduleState(schedule, now)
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
      <Text role="heading" style={[S.heading, { marginTop: 10 }]}>
        {t('历史直播')}
      </Text>
      {history?.length === 0 && <Note text={t('还没有已结束的直播')} />}
      {history?.map((room) => (
        <HistoryCard key={room.code} room={room} />
      ))}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  page: { gap: 10, paddingHorizontal: 16, paddingBottom: 32 },
})
