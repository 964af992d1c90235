/*
 * Lists the signed-in user's alerts, opens what they refer to, deletes them and adds price alerts;
 * without a session it asks for a login. AlertsScreen decides between the two, and OwnAlerts holds
 * the list and the state of the form. Deleting and adding change the loaded list directly, and a
 * reload is the fallback when the list can't be known to match the service.
 */
import { useEffect, useState } from 'react'
import { ScrollView } from 'react-native'
import { requireLogin } from '../../../account/requireLogin'
import { useSession } from '../../../account/session'
import { Social, type SocialAlert } from '../../../api/social'
import { useT } from '../../../i18n/i18n'
import { useParams } from '../../../navigation/useParams'
import { useStack } from '../../../navigation/useStack'
import { EmptyState, LoadState } from '../../../ui/EmptyState'
import { HeaderIcon, Screen } from '../../../ui/headers'
import { Text } from '../../../ui/Text'
import { color } from '../../../ui/theme'
import { useBusy } from '../../../ui/useBusy'
import { useLoad } from '../../../ui/useLoad'
import { useTokenLink } from '../../kit/useTokenLink'
import { AlertRow } from './AlertRow'
import type { AlertToken } from './alertToken'
import { PriceAlertModal } from './PriceAlertModal'

/** Lists the user's alerts. */
export function AlertsScreen() {
  const t = useT()
  const params = useParams('Alerts')
  const userId = useSession(({ user }) => user?.id)

  // Asks on opening and again if the session ends while the screen is shown. The button below
  // repeats the request for users who dismissed it.
  useEffect(() => {
    if (!userId) requireLogin()
  }, [userId])

  // The key remounts the list for another account, so neither the alerts nor an open form of the
  // previous one stay.
  if (userId) return <OwnAlerts key={userId} prefill={params?.prefillToken} />
  return (
    <Screen title={t('提醒')}>
      <EmptyState
        icon="bell"
        text={t('登录后设置提醒')}
        action={t('登录 / 注册')}
        onPress={requireLogin}
      />
    </Screen>
  )
}

function OwnAlerts({ prefill }: { prefill?: AlertToken }) {
  const t = useT()
  // The load key can be constant, because the component is mounted anew for each user.
  const { load, retry, change } = useLoad(
    '',
    async () => (await Social.alerts()).alerts ?? [],
    'alerts',
  )
  const { run } = useBusy()
  // Null means closed, an empty object open without a token, and prefill open with one. The
  // parameter counts only at mounting, so closing the form doesn't bring it back.
  const [sheet, setSheet] = useState<{ prefill?: AlertToken } | null>(
    prefill?.tokenKey ? { prefill } : null,
  )
  const openSheet = () => setSheet({})
  const { navigate } = useStack()
  const linkTo = useTokenLink()

  /** Opens the token or trader of an alert. */
  function openerOf({ kind, targetKey, symbol, handle }: SocialAlert) {
    // For this kind the target is the trader's id, which the route takes as a number.
    if (kind === 'radar_signal') return () => navigate('TraderDetail', { id: Number(targetKey) })
    // Without a handle there is no profile to open, and the undefined result makes the row a plain
    // one.
    if (kind === 'follow_trade') return handle ? () => navigate('Profile', { handle }) : undefined
    return linkTo({ tokenKey: targetKey, symbol })
  }

  async function remove({ id }: SocialAlert) {
    // The row disappears before the service answers. If the deletion fails, the list is loaded
    // again instead of putting the alert back by hand.
    change((alerts) => alerts.filter((alert) => alert.id !== id))
    try {
      await Social.delAlert(id)
    } catch {
      void retry() // the reload shows the alerts that still exist
    }
  }

  function add(alert: SocialAlert | null) {
    setSheet(null)
    // There is nothing to insert without the new alert, and no list to insert it into before the
    // load is ready.
    if (!alert || load.status !== 'ready') void retry()
    else change((alerts) => [alert, ...alerts.filter(({ id }) => id !== alert.id)])
  }

  function content() {
    if (load.status !== 'ready') return <LoadState load={load} onRetry={retry} />
    if (load.answer.length === 0) {
      return (
        <EmptyState
          icon="bell"
          text={t('暂无提醒规则')}
          action={t('新建价格提醒')}
          onPress={openSheet}
        />
      )
    }
    return (
      <ScrollView contentContainerStyle={{ padding: 16 }}>
        <Text style={{ marginBottom: 8, fontSize: 13, lineHeight: 19, color: color.muted }}>
          {t('点亮交易者或用户的铃铛后,他们的成交提醒也会出现在这里。')}
        </Text>
        {load.answer.map((alert) => (
          <AlertRow
            key={alert.id}
            alert={alert}
            onOpen={openerOf(alert)}
            onDelete={() => void run(() => remove(alert))}
          />
        ))}
      </ScrollView>
    )
  }

  return (
    <Screen
      title={t('提醒')}
      right={<HeaderIcon icon="plus" label={t('新建价格提醒')} onPress={openSheet} />}
    >
      {content()}
      {sheet && (
        <PriceAlertModal prefill={sheet.prefill} onClose={() => setSheet(null)} onCreated={add} />
      )}
    </Screen>
  )
}
