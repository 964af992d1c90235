/*
 * Builds the home tab: top bar, carousel, search field, balance block, quick actions, holdings and
 * market prices in one scroll view. `Home` loads the banners itself and starts a balance refresh
 * when the wallet changes, while balances and prices live in shared stores that the sections read
 * on their own. Pulling down reloads the wallet, its balances and the prices together. The
 * sections turn store data into plain strings before passing it to memoized rows, so that a row
 * renders again only when its text changes.
 */
import { useNavigation } from '@react-navigation/native'
import { memo, type ReactNode, useEffect, useState } from 'react'
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import { useSession } from '../../account/session'
import { Banners, type HomeBanner } from '../../api/account'
import { dispSym } from '../../chains/catalogue'
import { TokenLogo } from '../../chains/logos/TokenLogo'
import { tokenDetailTarget } from '../../chains/tokenKeys'
import { coinPrice, formatSignedPercent } from '../../format/figures'
import { useI18n, useT } from '../../i18n/i18n'
import { lazyAfterStart } from '../../navigation/lazyScreen'
import { EmptyState, ErrorState } from '../../ui/EmptyState'
import { Icon } from '../../ui/Icon'
import { ItemRow } from '../../ui/ItemRow'
import { NextFrame } from '../../ui/NextFrame'
import { Heading, OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, gainColor, inRow, S, theme } from '../../ui/theme'
import { useBusy } from '../../ui/useBusy'
import { amountText, worthText } from '../assets/amountText'
import { merge } from '../assets/holdingGroups'
import { RefreshBalances } from '../balances/RefreshBalances'
import { type Action, Tiles } from '../Tiles'
import { NoBalances, useBalancesStatus } from '../TotalValue'
import { UnverifiedTag } from '../UnverifiedTag'
import { Worth } from '../Worth'
import { AdCarousel } from './AdCarousel'
import { BalanceBlock } from './BalanceBlock'
import { MoreSheet } from './MoreSheet'
import { openBanner } from './openBanner'
import { TopNav } from './TopNav'
import { FreshPrices, MARKET_COINS, usePrices } from './usePrices'
import { useRequireWallet } from './useRequireWallet'

/**
 * Loaded by a dynamic import instead of with this module. The second argument has to match the
 * name of the component's export.
 */
const ViewOnlyStrip = lazyAfterStart(
  () => import('../../account/notices/WalletSecurityStrip'),
  'ViewOnlyStrip',
)
const MoneyElsewhere = lazyAfterStart(() => import('./MoneyElsewhere'), 'MoneyElsewhere')

export function Home() {
  const t = useT()
  const lang = useI18n((i18n) => i18n.lang)
  const { navigate } = useNavigation()
  // Selects only the id, so that other changes to the wallet object don't trigger the refresh
  // below.
  const walletId = useSession((session) => session.wallet?.id)
  const refreshBalances = useSession((session) => session.refreshBalances)
  const [banners, setBanners] = useState<HomeBanner[]>([])
  const { busy: isRefreshing, run } = useBusy()

  useEffect(() => {
    // The cleanup runs when the language changes or the screen unmounts. A late answer to the
    // earlier request is then dropped, and can't replace banners in the new language.
    let isCurrent = true
    // The service translates them. Without banners, the built-in cards stay.
    Banners.list().then(
      (answer) => isCurrent && setBanners(answer?.list ?? []),
      () => {},
    )
    return () => {
      isCurrent = false
    }
  }, [lang])

  // Refreshes on the first render with a wallet and again for each other wallet. Only undefined
  // means that there is no wallet.
  useEffect(() => {
    if (walletId !== undefined) void refreshBalances()
  }, [walletId, refreshBalances])

  // The timestamp makes the params differ from those of an earlier tap, even for the same segment.
  const openTrade = (seg: 'swap' | 'perp') =>
    navigate('Tabs', { screen: 'trade', params: { seg, _ts: Date.now() } })

  // Reads the session at the time of the pull instead of the values from the last render.
  async function pull() {
    const { user, loadWallet } = useSession.getState()
    // The wallet must load before its balances are refreshed, so these two are chained, while the
    // prices load alongside. Without a user the first entry is just a falsy value, which
    // `Promise.all` accepts, and only the prices are refreshed.
    await Promise.all([user && loadWallet().then(refreshBalances), usePrices.getState().refresh()])
  }

  return (
    <View style={S.screen}>
      <TopNav />
      <FreshPrices />
      <ScrollView
        contentContainerStyle={{ paddingBottom: 32 }}
        refreshControl={
          <RefreshBalances isPulled={isRefreshing} onRefresh={() => void run(pull)} />
        }
      >
        <AdCarousel
          items={banners}
          lang={lang}
          onOpen={openBanner}
          fallback={[
            {
              key: 'market',
              title: t('看看今天涨得最多的币'),
              sub: t('主流币行情,链上买卖'),
              onPress: () => navigate('Tabs', { screen: 'market' }),
            },
            {
              key: 'swap',
              title: t('一键兑换'),
              sub: t('多链聚合,最优路由'),
              onPress: () => openTrade('swap'),
            },
          ]}
        />
        <Touch style={styles.search} onPress={() => navigate('Search')}>
          <Icon name="compass" size={18} color={color.muted} />
          <OneLine style={{ flex: 1, color: color.muted }}>{t('搜索代币 / 合约 / 网址')}</OneLine>
        </Touch>
        <BalanceBlock />
        <QuickActions onPerp={() => openTrade('perp')} />
        <NextFrame>
          <ViewOnlyStrip />
          <MoneyElsewhere />
          <Section
            title={t('我的持仓')}
            link={t('全部')}
            onLink={() => navigate('Tabs', { screen: 'assets' })}
          >
            <TopHoldings />
          </Section>
          <Section title={t('行情')}>
            <MarketList />
          </Section>
        </NextFrame>
      </ScrollView>
    </View>
  )
}

/**
 * Sending and receiving go through `withWallet`. The perpetuals tile uses the handler from `Home`,
 * and the last tile opens `MoreSheet`, whose visibility is kept here.
 */
function QuickActions({ onPerp }: { onPerp: () => void }) {
  const t = useT()
  const { navigate } = useNavigation()
  const withWallet = useRequireWallet()
  const [more, setMore] = useState(false)
  // The same limit as in `BalanceBlock`, so both tighten their spacing at the same window height.
  const isShort = useWindowDimensions().height < 600

  const actions: Action[] = [
    { key: 'send', icon: 'send', label: t('发送'), open: withWallet(() => navigate('Send')) },
    {
      key: 'receive',
      icon: 'receive',
      label: t('接收'),
      open: withWallet(() => navigate('Receive')),
    },
    { key: 'dex', icon: 'candles', label: t('合约', '永续'), open: onPerp },
    { key: 'more', icon: 'more', label: t('更多'), open: () => setMore(true) },
  ]

  return (
    <View style={{ marginTop: isShort ? 10 : 20, marginHorizontal: 8 }}>
      <Tiles name="home" actions={actions} size={52} />
      <MoreSheet visible={more} onClose={() => setMore(false)} />
    </View>
  )
}

/**
 * A titled card around its children. The link on the right appears only if `link` is given, so
 * `onLink` has no effect without it.
 */
function Section(props: {
  title: string
  link?: string
  onLink?: () => void
  children: ReactNode
}) {
  return (
    <View style={{ marginTop: 24, marginHorizontal: 16 }}>
      <View style={styles.sectionHead}>
        <Heading style={S.heading}>{props.title}</Heading>
        {props.link && (
          <Touch onPress={props.onLink} hitSlop={8} style={styles.link}>
            <Text style={{ color: color.muted, fontSize: 13 }}>{props.link}</Text>
            <Icon name="chevron-right" size={14} color={color.muted} />
          </Touch>
        )}
      </View>
      <View style={styles.list}>{props.children}</View>
    </View>
  )
}

/**
 * Shows up to five merged holdings. An empty list has two forms: a prompt to receive money if the
 * wallet is known to be empty, and `NoBalances` in the other cases.
 */
function TopHoldings() {
  const t = useT()
  const { navigate } = useNavigation()
  const hasWallet = useSession((session) => Boolean(session.wallet))
  const balances = useSession((session) => session.balances)
  const status = useBalancesStatus()
  // Nothing is sorted here, so the order of `merge` decides which holdings appear. Of 8 holdings,
  // the first 5 are shown.
  const top = merge(balances).slice(0, 5)
  // An empty list proves nothing until the balances have loaded, so the prompt needs the `loaded`
  // status as well as a wallet.
  if (top.length === 0 && hasWallet && status === 'loaded') {
    return (
      <EmptyState
        text={t('钱包已就绪。先收到第一笔钱,就可以转账、兑换和发红包。')}
        action={t('接收')}
        onPress={() => navigate('Receive')}
      />
    )
  }
  if (top.length === 0) return <NoBalances emptyText={t('暂无代币')} />

  // Amounts become text here and not in the row, because equal strings let the memoized row skip
  // rendering. The logo comes from the first entry of the breakdown.
  return top.map(({ key, symbol, verified, totalRaw, totalUsd, breakdown }) => (
    <HoldingRow
      key={key}
      symbol={symbol}
      verified={verified}
      logoUrl={breakdown[0]?.logoUrl}
      amount={amountText(totalRaw, symbol)}
      value={worthText(totalRaw, totalUsd)}
    />
  ))
}

/**
 * Keep these props primitive: `memo` compares them shallowly, so an object or function created on
 * each render would defeat it.
 */
type HoldingProps = {
  symbol: string
  verified: boolean
  logoUrl?: string
  amount: string
  value: string
}

/** Memoized, because a balance change affects few rows. */
const HoldingRow = memo(function HoldingRow(props: HoldingProps) {
  const { symbol, verified, logoUrl, amount, value } = props
  const { navigate } = useNavigation()
  return (
    <ItemRow
      role="button"
      style={styles.row}
      onPress={() => navigate('Tabs', { screen: 'assets' })}
      face={<TokenLogo symbol={symbol} verified={verified} uri={logoUrl} size={38} />}
      title={dispSym(symbol)}
      marks={!verified && <UnverifiedTag />}
      about={`${amount} ${dispSym(symbol)}`}
    >
      <Text style={S.name}>{value}</Text>
    </ItemRow>
  )
})

/**
 * Lists the market coins in the order of `MARKET_COINS`, with their price and change.
 */
function MarketList() {
  const t = useT()
  const prices = usePrices((known) => known.prices)
  const failed = usePrices((known) => known.failed)
  // Coins without a price are left out, so a partial answer gives a shorter list instead of rows
  // with a price of 0.
  const listed = MARKET_COINS.filter(({ coinId }) => prices[coinId])
  // A failure replaces the list only when there is nothing to show. Prices that are already known
  // stay visible.
  if (listed.length === 0 && failed) return <ErrorState onRetry={usePrices.getState().refresh} />
  if (listed.length === 0) return <EmptyState text={t('加载中')} />

  return listed.map(({ symbol, coinId }) => {
    // The filter above ensures an entry, so the empty object mainly satisfies the type checker.
    // The change can still be undefined.
    const { usd = 0, usd_24h_change: change } = prices[coinId] ?? {}
    return (
      <MarketRow
        key={symbol}
        symbol={symbol}
        price={coinPrice(usd)}
        changeText={formatSignedPercent(change)}
      />
    )
  })
}

/**
 * Formatted strings, for the same reason as in `HoldingProps`.
 */
type MarketProps = { symbol: string; price: string; changeText: string }

const MarketRow = memo(function MarketRow({ symbol, price, changeText }: MarketProps) {
  const { navigate } = useNavigation()
  // If there is no target for the symbol, the row still shows but a tap does nothing.
  const target = tokenDetailTarget(null, symbol)
  return (
    <ItemRow
      role="button"
      style={styles.row}
      onPress={() => target && navigate('TokenDetail', target)}
      face={<TokenLogo symbol={symbol} size={36} />}
      title={symbol}
    >
      <Worth
        figure={`$${price}`}
        detail={changeText}
        aboutStyle={{ color: gainColor(changeText) ?? color.muted }}
      />
    </ItemRow>
  )
})

const styles = StyleSheet.create({
  search: {
    ...inRow,
    gap: 8,
    height: 44,
    marginTop: 10,
    marginHorizontal: 16,
    paddingHorizontal: 14,
    borderRadius: theme.radius.lg,
    backgroundColor: color.surface,
    borderWidth: 1,
    borderColor: color.border,
  },
  sectionHead: { ...inRow, justifyContent: 'space-between', marginBottom: 10 },
  link: { ...inRow, gap: 2 },
  list: { borderRadius: theme.radius.lg, backgroundColor: color.surface, padding: 4 },
  row: { gap: 12, padding: 12 },
})
