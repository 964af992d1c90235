/*
 * Shows an account's positions, orders and fills under three tabs, or a button to open or log in
 * to the account when there is no login. The lists come from `account` and may be undefined one by
 * one, so each tab decides for itself between its list, a spinner and an error with a retry. The
 * only state kept here is the tab the user picked.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { formatDollars } from '../../format/figures'
import { fmtT, useT } from '../../i18n/i18n'
import { ErrorState } from '../../ui/EmptyState'
import { Spinner } from '../../ui/ScreenFrame'
import { Tabs } from '../../ui/segments'
import { Text } from '../../ui/Text'
import { tc } from '../../ui/tradePalette'
import { GradientButton } from '../../ui/walletKit'
import { FillsList } from './FillsList'
import { OpenOrdersList } from './OpenOrdersList'
import { PositionsList } from './PositionsList'
import type { Account } from './useAccount'

type Props = { account: Account; reload: () => void; onOpenAccount: () => void }

/** Tabs with the account's positions, open orders and past trades. */
export function PerpTabs({ account, reload, onOpenAccount }: Props) {
  const t = useT()
  const heldUsd = useSession(({ wallet }) => wallet?.perpsUsd ?? 0)
  // Undefined until a tab is pressed. Until then the tab is worked out on each render and can
  // change as data arrives: no positions and one order gives 'orders', while positions still
  // undefined gives 'pos'.
  const [chosen, setTab] = useState<'pos' | 'orders' | 'fills'>()
  const { positions, orders, triggers, twaps, fills } = account
  // After a first limit order, an empty list of positions would look like a failure.
  const tab = chosen ?? (positions?.length === 0 && orders?.length ? 'orders' : 'pos')

  // The balance decides the wording: from 0.01 the account counts as open and the button offers
  // login, below that it offers opening one.
  if (!account.isLoggedIn) {
    // The orders may be from another device.
    const isOpen = heldUsd >= 0.01
    return (
      <View style={styles.closed}>
        <GradientButton
          tone="quiet"
          label={t(isOpen ? '登录合约账户' : '开通合约账户')}
          height={46}
          onPress={onOpenAccount}
        />
        <Text style={{ color: tc.sub, textAlign: 'center' }}>
          {isOpen
            ? fmtT(t('合约账户另有 {amount}'), { amount: formatDollars(heldUsd) })
            : t('开通合约账户后可查看持仓与委托')}
        </Text>
      </View>
    )
  }

  // Empty arrays are truthy, so three empty lists count as known and show (0). If one is
  // undefined, the count is '--' rather than a sum that is too low.
  const isKnown = orders && triggers && twaps
  const open = isKnown ? orders.length + triggers.length + twaps.length : '--'
  const tabs = [
    { key: 'pos', label: `${t('持仓')} (${positions?.length ?? '--'})` },
    { key: 'orders', label: `${t('委托')} (${open})` },
    { key: 'fills', label: t('成交') },
  ] as const

  // The orders tab can show the lists that are there and, below them, the spinner or error for the
  // missing one.
  return (
    <View>
      <Tabs value={tab} onChange={setTab} options={tabs} />
      {tab === 'pos' && positions && (
        <PositionsList positions={positions} triggers={triggers} reload={reload} />
      )}
      {tab === 'orders' && (orders || triggers || twaps) && (
        <OpenOrdersList orders={orders} triggers={triggers} twaps={twaps} reload={reload} />
      )}
      {tab === 'fills' && fills && <FillsList fills={fills} />}
      {!{ pos: positions, orders: isKnown, fills }[tab] &&
        (account.isLoaded ? <ErrorState onRetry={reload} /> : <Spinner />)}
    </View>
  )
}

const styles = StyleSheet.create({
  closed: { gap: 16, paddingBottom: 24 },
})
