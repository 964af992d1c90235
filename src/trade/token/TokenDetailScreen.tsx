/*
 * Draws one token's page from the single `page` object that `useTokenPage` builds out of the
 * route's parameters. The screen hands that object to its sections, and each part appears only
 * once the fields it depends on are there. Perpetual and spot figures are independent of each
 * other, so a page can hold either or both. `settled` separates "still loading" from "nothing
 * found" in the price and in the placeholder for a token without a market. The bars for trading
 * sit after the scroll view, so they stay in place while the content scrolls.
 */
import { useNavigation } from '@react-navigation/native'
import { ActivityIndicator, ScrollView, StyleSheet, View } from 'react-native'
import { TokenLogo } from '../../chains/logos/TokenLogo'
import { tokenKeyOf } from '../../chains/tokenKeys'
import { fmtPrice, formatSignedPercent } from '../../format/figures'
import { useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { SmartMoneyOnToken } from '../../social/smart/SmartMoneyOnToken'
import { ErrorState } from '../../ui/EmptyState'
import { HeaderIcon, SubHeader } from '../../ui/headers'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { centred, color, ff, gainColor, S, theme } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import { ContractBar } from '../perp/ContractBar'
import { Market, PerpFigures } from './Market'
import { Security, TopHolders } from './Security'
import { TokenTrades } from './TokenTrades'
import { TradeBar } from './TradeBar'
import { type TokenPage, useTokenPage } from './useTokenPage'

/** The page of a token: price, chart, security report, trades, and buttons to buy and sell. */
export function TokenDetailScreen() {
  const t = useT()
  const page = useTokenPage(useParams('TokenDetail'))
  const { kind, settled, perpStats, security } = page
  // This is `false` for other kinds of token, which React renders as nothing. The check on `kind`
  // has to come first, because the key is built from the chain and contract of an on-chain token.
  const smartKey = kind === 'onchain' && tokenKeyOf(page.chain, page.contract)

  // The heading for the spot market appears only below perpetual figures, where the two blocks
  // need telling apart. The trades wait for `settled` as well as for a key, so they aren't
  // requested while the page is still loading.
  return (
    <View style={S.screen}>
      <Header page={page} />
      <ScrollView showsVerticalScrollIndicator={false} contentContainerStyle={styles.body}>
        <Price page={page} />
        {perpStats && (
          <>
            <Text style={styles.market}>{t('永续合约')}</Text>
            <PerpFigures stats={perpStats} />
            {kind && <Text style={styles.market}>{t('现货')}</Text>}
          </>
        )}
        {kind ? <Market page={page} /> : <NoMarket page={page} />}
        {kind === 'onchain' && <Security report={security} settled={page.securitySettled} />}
        {smartKey && <SmartMoneyOnToken tokenKey={smartKey} />}
        {settled && page.tradeKey && <TokenTrades tradeKey={page.tradeKey} />}
        {kind === 'onchain' && <TopHolders report={security} />}
      </ScrollView>
      {page.perp && <ContractBar name={page.perp} />}
      {page.trade && <TradeBar target={page.trade} page={page} />}
    </View>
  )
}

function Header({ page }: { page: TokenPage }) {
  const t = useT()
  const { navigate } = useNavigation()
  // `alertKey` and `price` are renamed to the names that the `prefillToken` parameter uses, so the
  // object for the alert screen can be written in short form.
  const { symbol, logoUrl, isFalse, perp, kind, chain, alertKey: tokenKey, price: priceUsd } = page
  // An on-chain token is tagged with its chain in capitals, so "sol" gives "SOL". Kinds other than
  // the two named here give an empty string.
  const market = kind === 'onchain' ? chain.toUpperCase() : kind === 'crypto' ? 'CRYPTO' : ''
  // The order sets the priority: a perpetual hides the "unverified" tag, and that tag hides the
  // market. The logo still receives `isFalse` separately. An empty tag must be turned into a
  // boolean before rendering, because React Native rejects a bare string inside a `View`.
  const tag = perp ? 'PERP' : isFalse ? t('未验证') : market
  return (
    <View style={styles.header}>
      <SubHeader
        title={symbol}
        logo={<TokenLogo symbol={symbol} uri={logoUrl} verified={!isFalse} size={28} />}
        right={
          <>
            {!!tag && <Text style={styles.tag}>{tag}</Text>}
            {tokenKey && (
              <HeaderIcon
                icon="bell"
                label={t('新建价格提醒')}
                onPress={() => navigate('Alerts', { prefillToken: { tokenKey, symbol, priceUsd } })}
              />
            )}
          </>
        }
      />
    </View>
  )
}

function Price({ page: { price, change, settled } }: { page: TokenPage }) {
  // The colour is chosen from this formatted text rather than from the raw number, so colour and
  // displayed figure have the same source. The text is shown only if `change` is defined.
  const changeText = formatSignedPercent(change)
  // The minimum height reserves room for both lines, so the content below moves less when the
  // figures arrive. A missing price leaves the line blank while loading and becomes "--" once
  // settled. The comparison with `undefined` lets a price of 0 through as a real figure.
  return (
    <View style={{ minHeight: 64 }}>
      <Text testID="token-price" style={styles.price}>
        {price !== undefined ? `$${fmtPrice(price)}` : settled && '--'}
      </Text>
      {change !== undefined && (
        <Text style={[styles.change, { color: gainColor(changeText) ?? tc.sub }]}>
          {`${changeText}  ·  24h`}
        </Text>
      )}
    </View>
  )
}

function NoMarket({ page: { settled, failed, retry } }: { page: TokenPage }) {
  const t = useT()
  // Failure is tested before `settled`, so a failed request offers a retry instead of claiming
  // that there is no market.
  if (failed) {
    return <ErrorState onRetry={retry} />
  }
  return (
    <View style={styles.noMarket}>
      {settled ? (
        <>
          <Icon name="market" size={22} color={color.muted} />
          <Text style={S.muted}>{t('暂无该标的行情')}</Text>
        </>
      ) : (
        <ActivityIndicator color={color.primary} />
      )}
    </View>
  )
}

/**
 * `noMarket` has a fixed height, so replacing the spinner with the message doesn't move the
 * sections below.
 */
const styles = StyleSheet.create({
  header: { borderBottomWidth: 1, borderBottomColor: color.border },
  tag: {
    alignSelf: 'center',
    borderRadius: theme.radius.sm,
    paddingHorizontal: 8,
    paddingVertical: 3,
    fontSize: 11,
    fontWeight: '700',
    color: color.muted,
    backgroundColor: color.surface2,
  },
  body: { padding: 16, paddingBottom: 40 },
  market: { marginTop: 16, fontSize: 15, fontFamily: ff.bodySemi, color: color.text },
  price: { fontSize: 34, fontFamily: ff.display },
  change: { marginTop: 4, fontSize: 14, fontWeight: '600' },
  noMarket: { ...centred, height: 240, gap: 10 },
})
