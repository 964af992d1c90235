/*
 * Shows the session's wallets with their combined value and lets the user switch, expand,
 * configure or add one. The list comes from the session store and is reloaded once when the screen
 * opens. The screen holds the expanded state and a single set of wallet actions for all rows, so
 * at most one row is open at a time.
 */
import { useNavigation } from '@react-navigation/native'
import { useEffect, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useWalletActions } from '../../account/notices/useWalletActions'
import { useSession, useSessionOf } from '../../account/session'
import { accountFunds } from '../../account/settings/accountFunds'
import { formatDollars } from '../../format/figures'
import { useT } from '../../i18n/i18n'
import { EmptyState } from '../../ui/EmptyState'
import { Screen } from '../../ui/headers'
import { OneLine, Text } from '../../ui/Text'
import { S } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { useBalancesStatus } from '../TotalValue'
import { WalletRow } from './WalletRow'

/** Lists the account's wallets with value, addresses and warnings. */
export function WalletManage() {
  const t = useT()
  const { goBack, navigate } = useNavigation()
  const {
    wallet: active,
    wallets: listed,
    totalUsd,
    switchWallet,
    openOnboarding,
  } = useSessionOf('wallet', 'wallets', 'totalUsd', 'switchWallet', 'openOnboarding')
  // Another device may have created a wallet, and other wallets may have received money.
  useEffect(() => void useSession.getState().loadWallet(), [])
  // Until the balances are loaded, the active wallet keeps the value from the list.
  const isKnown = useBalancesStatus() === 'loaded'
  // The active wallet's own total is newer than the list.
  const wallets = listed.map((wallet) =>
    wallet.id === active?.id && isKnown ? { ...wallet, totalUsd } : wallet,
  )
  // Computed from the corrected list, so that the heading uses the same values as the rows. `null`
  // shows as `$--`.
  const fundsUsd = accountFunds(wallets)
  const actions = useWalletActions()
  /** The active wallet is expanded until the user expands or activates another one. */
  const [unfolded, setUnfolded] = useState<{ besides?: number; id?: number }>()
  // `besides` records which wallet was active at the press. With wallet 1 active, opening 2 stores
  // besides 1 and id 2. Once 3 becomes active, the stored 1 no longer matches and 3 opens. Closing
  // a row stores no id while `besides` still matches, so nothing is open.
  const openId = unfolded && unfolded.besides === active?.id ? unfolded.id : active?.id

  return (
    <Screen title={t('我的钱包')}>
      <ScrollView contentContainerStyle={{ padding: 16 }}>
        <Text style={S.hint}>{t('投资组合')}</Text>
        <OneLine adjustsFontSizeToFit style={S.balanceAmount} testID="portfolio">
          {fundsUsd === null ? '$--' : formatDollars(fundsUsd)}
        </OneLine>
        <Text style={styles.section}>{t('我的钱包')}</Text>
        <View style={[S.card, { paddingVertical: 0 }]}>
          {wallets.length === 0 && <EmptyState text={t('暂无钱包')} />}
          {wallets.map((wallet, index) => {
            const { id } = wallet
            // Without an active wallet the right side is undefined, and no row is marked.
            const isActive = id === active?.id
            return (
              <WalletRow
                key={id}
                wallet={wallet}
                position={index + 1}
                isActive={isActive}
                isOpen={id === openId}
                isLast={index === wallets.length - 1}
                actions={actions}
                onToggle={() =>
                  setUnfolded({ besides: active?.id, id: id === openId ? undefined : id })
                }
                onSwitch={() => {
                  // The screen closes without waiting for the switch to finish.
                  void switchWallet(id)
                  goBack()
                }}
                onSettings={() => navigate('WalletSettings', { walletId: id })}
              />
            )
          })}
        </View>
      </ScrollView>
      <View style={{ padding: 16 }}>
        <GradientButton label={t('添加钱包')} onPress={() => openOnboarding('add')} />
      </View>
    </Screen>
  )
}

const styles = StyleSheet.create({
  section: { ...S.heading, marginTop: 24, marginBottom: 10 },
})
