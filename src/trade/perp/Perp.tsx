import { useIsFocused, useNavigation } from '@react-navigation/native'
import { useEffect, useState } from 'react'
import { ActivityIndicator, Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { fmtCompactUsd, fmtPrice } from '../../dapp/figures'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { TR, useTradeColors } from '../../ui/tradePalette'
import { TokenLogo } from '../../wallet/logos/TokenLogo'
import { OSDEX_CHAIN } from '../exchange/request'
import { AccountSheet } from './AccountSheet'
import { ConfirmLoginSheet } from './ConfirmLoginSheet'
import { Stat } from './cells'
import { FundingSheet } from './FundingSheet'
import { gainPercent } from './figures'
import { OrderBook } from './OrderBook'
import { OrderPanel } from './OrderPanel'
import { PerpTabs } from './PerpTabs'
import { PromoSheet } from './PromoSheet'
import { StrengthBar } from './StrengthBar'
import { SymbolPicker } from './SymbolPicker'
import { timeLeft } from './timeLeft'
import { useAccount } from './useAccount'
import { type Markets, useMarkets } from './useMarkets'
import { useOrderForm } from './useOrderForm'
import { usePromotion } from './usePromotion'

type OpenSheet = 'markets' | 'account' | 'login' | 'deposit' | 'withdraw' | 'promotion'

/** Perpetual futures on the partner exchange. */
export function Perp() {
  const t = useT()
  const tc = useTradeColors()
  const navigation = useNavigation()
  const refreshBalances = useSession((session) => session.refreshBalances)
  const isFocused = useIsFocused()
  const markets = useMarkets()
  const account = useAccount(markets.marks, markets.noteMarks)
  const form = useOrderForm(markets, account)
  const promotion = usePromotion()
  const [sheet, setSheet] = useState<OpenSheet | null>(null)
  // While the funding sheet slides away it stays what it was.
  const [funding, setFunding] = useState<{ mode: 'deposit' | 'withdraw'; number: number }>({
    mode: 'deposit',
    number: 0,
  })
  const close = () => setSheet(null)
  const { markPx, depth } = markets

  useEffect(() => {
    if (isFocused) void refreshBalances()
  }, [isFocused, refreshBalances])
  useEffect(() => {
    if (promotion) setSheet((open) => open ?? 'promotion')
  }, [promotion])

  function move(mode: 'deposit' | 'withdraw') {
    void refreshBalances()
    setFunding(({ number }) => ({ mode, number: number + 1 }))
    setSheet(mode)
  }
  function goSwap() {
    close()
    const params = { seg: 'swap', swapToChain: OSDEX_CHAIN, swapToSym: 'USDC' } as const
    navigation.navigate('Tabs', { screen: 'trade', params: { ...params, _ts: Date.now() } })
  }

  return (
    <View style={{ flex: 1 }}>
      <Header
        markets={markets}
        onPickMarket={() => setSheet('markets')}
        onOpenAccount={() => setSheet('account')}
      />
      <ScrollView
        keyboardDismissMode="on-drag"
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={styles.body}
      >
        <MarketFigures markets={markets} />
        <View style={styles.columns}>
          <View style={{ flex: 1.04 }}>
            <OrderPanel
              form={form}
              markPx={markPx}
              isLoggedIn={account.isLoggedIn}
              onNeedLogin={() => setSheet('login')}
              reload={account.refresh}
            />
          </View>
          <View style={{ flex: 0.96 }}>
            <OrderBook depth={depth} markPx={markPx} onPickPrice={form.pickPrice} />
          </View>
        </View>
        <StrengthBar depth={depth} />
        <View style={[styles.divider, { backgroundColor: tc.segTrack }]} />
        <PerpTabs
          account={account}
          reload={account.refresh}
          onOpenAccount={() => setSheet('login')}
        />
        <Text style={[styles.note, { color: tc.faint }]}>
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
        onLogin={() => setSheet('login')}
        onDeposit={() => move('deposit')}
        onWithdraw={() => move('withdraw')}
      />
      <ConfirmLoginSheet
        visible={sheet === 'login'}
        isLoggingIn={account.isLoggingIn}
        onCancel={close}
        onConfirm={async () => (await account.login()) && close()}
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
          onGo={() => (account.isLoggedIn ? move('deposit') : setSheet('login'))}
        />
      )}
    </View>
  )
}

type HeaderProps = { markets: Markets; onPickMarket: () => void; onOpenAccount: () => void }

function Header({ markets, onPickMarket, onOpenAccount }: HeaderProps) {
  const t = useT()
  const tc = useTradeColors()
  const navigation = useNavigation()
  const { symbol, symbols, ticker } = markets
  const change = ticker?.change24hPct ?? 0
  return (
    <View style={styles.header}>
      <Pressable
        role="button"
        testID="perp-market"
        disabled={!symbols.length}
        onPress={onPickMarket}
        style={styles.market}
      >
        {symbol ? <TokenLogo symbol={symbol} size={26} /> : <ActivityIndicator color={tc.link} />}
        <Text numberOfLines={1} style={styles.symbol}>
          {symbol || '--'}
          <Text style={{ fontSize: 12, color: tc.sub }}>/USDC</Text>
        </Text>
        <Icon name="chevron-down" size={16} color={tc.sub} />
      </Pressable>
      <Text
        style={[
          styles.change,
          change < 0
            ? { color: tc.sell, backgroundColor: tc.sellTint }
            : { color: tc.buy, backgroundColor: tc.buyTint },
        ]}
      >
        {gainPercent(change)}
      </Text>
      <Pressable
        role="button"
        aria-label={t('行情')}
        hitSlop={8}
        disabled={!symbol}
        onPress={() =>
          navigation.navigate('TokenDetail', {
            tokenKey: `perp:${symbol}`,
            symbol,
            chain: null,
            hint: 'perp',
          })
        }
      >
        <Icon name="candles" size={22} color={tc.text} />
      </Pressable>
      <Pressable
        role="button"
        onPress={onOpenAccount}
        style={[styles.account, { backgroundColor: tc.chipBg }]}
      >
        <Text style={{ fontWeight: '700', color: tc.chipText }}>{t('账户')}</Text>
      </Pressable>
    </View>
  )
}

function MarketFigures({ markets: { markPx, ticker, funding } }: { markets: Markets }) {
  const t = useT()
  const next = funding?.nextFundingTime
  const rate = funding?.fundingRate
  return (
    <View style={styles.figures}>
      <Stat big fits label={t('标记价格')} value={fmtPrice(markPx)} />
      <Stat
        fits
        label={next ? `${t('资金费率')} · ${timeLeft(next - Date.now())}` : t('资金费率')}
        value={rate === undefined ? '--' : `${(rate * 100).toFixed(4)}%`}
      />
      <Stat fits label={t('未平仓量')} value={fmtCompactUsd(ticker?.openInterest)} />
      <Stat fits label={t('24h 量')} value={fmtCompactUsd(ticker?.vol24h)} />
    </View>
  )
}

const styles = StyleSheet.create({
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 16,
    paddingVertical: 10,
  },
  market: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 6 },
  symbol: { flexShrink: 1, fontSize: 17, fontWeight: '800' },
  change: {
    fontSize: 13,
    fontWeight: '700',
    paddingHorizontal: 7,
    paddingVertical: 3,
    borderRadius: 6,
    overflow: 'hidden',
    fontVariant: ['tabular-nums'],
  },
  account: { borderRadius: TR.radius.chip, paddingHorizontal: 10, paddingVertical: 8 },
  body: { paddingHorizontal: 16, paddingBottom: 28, gap: 14 },
  figures: { flexDirection: 'row', gap: 8 },
  columns: { flexDirection: 'row', gap: 14 },
  divider: { height: 8, marginHorizontal: -16 },
  note: { fontSize: 11, lineHeight: 16 },
})
