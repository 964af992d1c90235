/*
 * Puts the perpetuals screen together: market data feeds the account, and both feed the order
 * form, whose state is shared by the order panel and the order book. A single sheet state decides
 * which dialog is open. Route parameters can open a deposit or bring back an unfinished order, and
 * both are cleared as they are used. When USDC is lacking, the screen leaves for the swap and
 * stores the order's symbol and quantity in the route for its next opening.
 */
import type { BottomTabNavigationProp } from '@react-navigation/bottom-tabs'
import { useIsFocused, useNavigation } from '@react-navigation/native'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { useT } from '../../i18n/i18n'
import type { TabParams } from '../../navigation/routes'
import { useParams } from '../../navigation/useParams'
import { Text } from '../../ui/Text'
import { besideKeyboard } from '../../ui/TextInput'
import { tc } from '../../ui/tradePalette'
import { OSDEX_CHAIN } from '../exchange/request'
import { AccountSheet, ConfirmLoginSheet } from './AccountSheet'
import { FundingSheet } from './FundingSheet'
import { MarketFigures, MarketHeader } from './MarketHeader'
import { OrderBook, StrengthBar } from './OrderBook'
import { PerpOrderPanel } from './PerpOrderPanel'
import { PerpTabs } from './PerpTabs'
import { PromoSheet } from './PromoSheet'
import { SymbolPicker } from './SymbolPicker'
import { ctxOrNull } from './signer'
import { useAccount } from './useAccount'
import { useMarkets } from './useMarkets'
import { useOrderForm } from './useOrderForm'
import { usePromotion } from './usePromotion'

/**
 * One value for all sheets, so two can't be open at once. Both login values show the same
 * confirmation, but loginToDeposit goes on to the deposit afterwards.
 */
type OpenSheet =
  'markets' | 'account' | 'login' | 'loginToDeposit' | 'deposit' | 'withdraw' | 'promotion'

/** Perpetual futures on the partner exchange. */
export function Perp() {
  const t = useT()
  const navigation = useNavigation<BottomTabNavigationProp<TabParams, 'trade'>>()
  const params = useParams('trade')
  const refreshBalances = useSession((session) => session.refreshBalances)
  const isFocused = useIsFocused()
  const markets = useMarkets()
  // The order of these hooks matters: the account takes the mark prices, and the form takes both
  // results.
  const account = useAccount(markets.marks, markets.noteMarks)
  const form = useOrderForm(markets, account)
  const promotion = usePromotion()
  const [sheet, setSheet] = useState<OpenSheet | null>(null)
  // Keeps the mode during the closing animation.
  const [funding, setFunding] = useState<{ mode: 'deposit' | 'withdraw'; number: number }>({
    mode: 'deposit',
    number: 0,
  })
  const close = () => setSheet(null)
  const { markPx, depth } = markets

  // Runs on mount and again whenever the tab regains focus, since balances may have changed on
  // another screen.
  useEffect(() => {
    if (isFocused) void refreshBalances()
  }, [isFocused, refreshBalances])
  useEffect(() => {
    // A promotion that arrives late does not replace a sheet the user already has open.
    if (promotion) setSheet((open) => open ?? 'promotion')
  }, [promotion])

  // The new number is the key of FundingSheet, so each opening mounts a fresh one without the
  // amount typed before. The mode is stored apart from sheet, because closing sets sheet to null
  // while the title must not change yet.
  function move(mode: 'deposit' | 'withdraw') {
    void refreshBalances()
    setFunding(({ number }) => ({ mode, number: number + 1 }))
    setSheet(mode)
  }
  // As an effect event it sees the current navigation and move without making the effect depend on
  // them. Clearing the parameter also lets a later request change it again and trigger the effect.
  const topUp = useEffectEvent(() => {
    navigation.setParams({ topUp: undefined }) // once
    move('deposit')
  })
  useEffect(() => {
    if (params?.topUp) topUp()
  }, [params?.topUp])

  /** The swap replaces this screen. The order is for the next time it opens. */
  const isLeaving = useRef(false)
  // The market is chosen first and the form is filled after it, as the quantity belongs to that
  // symbol.
  const resume = useEffectEvent((order: { symbol: string; qty: string }) => {
    navigation.setParams({ perpOrder: undefined }) // once
    markets.choose(order.symbol)
    form.resume(order)
  })
  // goSwap writes perpOrder into the parameters this screen is itself watching. Without the
  // isLeaving check, the order would be used up and cleared on the way out, and nothing would be
  // left for the return. A newly mounted screen starts with the flag false and resumes the order.
  useEffect(() => {
    if (params?.perpOrder && !isLeaving.current) resume(params.perpOrder)
  }, [params?.perpOrder])

  // A login that did not succeed leaves the sheet open for another try. The deposit follows only
  // if a signing context exists; otherwise the sheet just closes.
  async function logIn() {
    if (!(await account.login())) return
    if (sheet === 'loginToDeposit' && ctxOrNull()) move('deposit')
    else close()
  }

  // The flag has to be set before navigating, because the new parameters can reach the effect
  // above while this screen is still mounted. The timestamp makes the parameters differ on each
  // call, even for the same order.
  function goSwap() {
    close()
    const params = { seg: 'swap', swapToChain: OSDEX_CHAIN, swapToSym: 'USDC' } as const
    isLeaving.current = true
    const perpOrder = { symbol: markets.symbol, qty: form.field('qty').value }
    navigation.navigate('trade', { ...params, perpOrder, _ts: Date.now() })
  }

  // A price pressed in the book goes straight to the form through pickPrice. The panel and the
  // book both take isSilent as their sign of outdated prices. The account sheet calls login
  // directly, while the panel, the tabs and the promotion go through the confirmation sheet first.
  return (
    <View style={{ flex: 1 }}>
      <MarketHeader
        markets={markets}
        onPickMarket={() => setSheet('markets')}
        onOpenAccount={() => setSheet('account')}
      />
      <ScrollView {...besideKeyboard} contentContainerStyle={styles.body}>
        <MarketFigures markets={markets} />
        <View style={styles.columns}>
          <View style={{ flex: 1.04 }}>
            <PerpOrderPanel
              form={form}
              markPx={markPx}
              isOld={markets.isSilent}
              isLoggedIn={account.isLoggedIn}
              onNeedLogin={() => setSheet('login')}
              onTopUp={() => move('deposit')}
              reload={account.refresh}
            />
          </View>
          <View style={{ flex: 0.96 }}>
            <OrderBook
              symbol={markets.symbol}
              depth={depth}
              markPx={markPx}
              isOld={markets.isSilent}
              onPickPrice={form.pickPrice}
            />
          </View>
        </View>
        <StrengthBar depth={depth} />
        <View style={styles.divider} />
        <PerpTabs
          account={account}
          reload={account.refresh}
          onOpenAccount={() => setSheet('login')}
        />
        <Text style={styles.note}>
          {t(
            '合约交易由 OSDEX 撮合,Arbitrum 结算、USDC 保证金、非托管自签名。杠杆交易风险较高,请谨慎。',
          )}
        </Text>
      </ScrollView>

      <SymbolPicker visible={sheet === 'markets'} markets={markets} onClose={close} />
      <AccountSheet
        visible={sheet === 'account'}
        state={account}
        onClose={close}
        onLogin={account.login}
        onDeposit={() => move('deposit')}
        onWithdraw={() => move('withdraw')}
      />
      <ConfirmLoginSheet
        visible={sheet === 'login' || sheet === 'loginToDeposit'}
        isLoggingIn={account.isLoggingIn}
        onCancel={close}
        onConfirm={logIn}
      />
      <FundingSheet
        key={funding.number}
        visible={sheet === 'deposit' || sheet === 'withdraw'}
        mode={funding.mode}
        account={account.account}
        onClose={close}
        reload={account.refresh}
        onGoSwap={goSwap}
      />
      {promotion && (
        <PromoSheet
          visible={sheet === 'promotion'}
          promo={promotion}
          isLoggedIn={account.isLoggedIn}
          onClose={close}
          onGo={() => (account.isLoggedIn ? move('deposit') : setSheet('loginToDeposit'))}
        />
      )}
    </View>
  )
}

/**
 * The divider's margin of -16 cancels the padding of body, so it runs across the full width of the
 * screen.
 */
const styles = StyleSheet.create({
  body: { paddingHorizontal: 16, paddingBottom: 28, gap: 14 },
  columns: { flexDirection: 'row', gap: 14 },
  divider: { height: 8, marginHorizontal: -16, backgroundColor: tc.segTrack },
  note: { fontSize: 11, lineHeight: 16, color: tc.sub },
})
