/*
 * Shows one token across all chains: total, price, actions, balance per chain, TRON resources and
 * related transactions. The page receives only the token's key and symbol and finds the matching
 * rows in the session's balances on each render, so it follows every refresh. Price and TRON
 * resources load separately and appear once answered. The transaction list below works on its own:
 * it pages through the wallet's whole history and keeps what moved this token, which is why it may
 * need several pages to find enough.
 */
import { useEffect } from 'react'
import { ActivityIndicator, ScrollView, StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import type { WalletRecord } from '../../account/sessionState'
import { Market } from '../../api/wallet'
import { dispSym, getChain } from '../../chains/catalogue'
import { isAlive } from '../../chains/chainTable'
import { ChainLogo } from '../../chains/logos/ChainLogo'
import { TokenLogo } from '../../chains/logos/TokenLogo'
import { swapChains } from '../../chains/swapChains'
import { coinPrice, formatNumber, formatSignedPercent } from '../../format/figures'
import { shortAddress } from '../../format/shortAddress'
import { fmtT, useT } from '../../i18n/i18n'
import { WalletHeader } from '../../ui/headers'
import { ItemRow } from '../../ui/ItemRow'
import { Text } from '../../ui/Text'
import { color, ff, gainColor, inRow, S } from '../../ui/theme'
import { answerOf, useLoad } from '../../ui/useLoad'
import { useToday } from '../../ui/useNow'
import { GradientButton } from '../../ui/walletKit'
import { BigFigure } from '../BigFigure'
import { type BalanceRow, rowKey } from '../balances/fetchBalances'
import { fetchTronResources, type TronResource } from '../balances/tronResources'
import { HistoryEnd } from '../history/HistoryEnd'
import { HistoryLine } from '../history/HistoryRow'
import { toLines } from '../history/listing'
import { useTxPages } from '../history/useTxPages'
import { coinIdOf } from '../home/holdings'
import type { TxRecord } from '../records/txRecords'
import { UnverifiedTag } from '../UnverifiedTag'
import { Worth } from '../Worth'
import { amountText, worthText } from './amountText'
import { copyContract, DetailSection, DetailTitle } from './detailKit'
import { emptyRow, type HoldingGroup, holdingKey, movedToken } from './holdingGroups'

type Props = {
  /**
   * The key decides which balances belong here; the symbol alone would also match an unverified
   * contract of the same name.
   */
  token: Pick<HoldingGroup, 'key' | 'symbol'>
  /** The selected network; empty for all. */
  network: string
  wallet: WalletRecord
  onBack: () => void
  onSend: (row: BalanceRow) => void
  onReceive: (chain: string, symbol: string) => void
  onSwap: (row: BalanceRow) => void
  onTx: (tx: TxRecord) => void
}

/** Loads pages until this many transactions of the token are found, among at most this many. */
const WANTED_TRANSACTIONS = 20
/**
 * Counts every loaded transaction, not just matching ones. It is checked before a page is
 * requested, so the last page may go beyond it.
 */
const MAX_SEARCHED = 300

const chainName = (key: string) => getChain(key)?.name ?? key

/** Shows one token with its balances on all chains. */
export function TokenDetail({ token, network, wallet, onBack, ...open }: Props) {
  const t = useT()
  const balances = useSession((session) => session.balances)
  const refreshBalances = useSession((session) => session.refreshBalances)
  const { symbol } = token
  // holdingKey uses the bare symbol for genuine tokens and a key per contract for unverified ones.
  // So equality means genuine, and only then are a market price and TRON resources looked up: a
  // token merely named TRX gets neither.
  const isTrue = token.key === symbol
  const coin = isTrue ? coinIdOf(symbol) : undefined
  // The key is null when the symbol has no coin id, which marks that there is nothing to load. The
  // empty fallback inside the callback belongs to that same case.
  const prices = useLoad(coin ?? null, () => Market.prices([coin ?? '']))
  const price = answerOf(prices.load)?.[coin ?? '']
  const tronAddress = isTrue && symbol === 'TRX' ? wallet.addresses?.TRX : undefined
  const tron = useLoad(tronAddress ?? null, () => fetchTronResources(tronAddress ?? ''))
  const resources = answerOf(tron.load)
  // Zero balances stay only if the user added the token. filter returns a new array, so the sort
  // does not reorder the session's own balances. A missing or NaN value counts as 0, as it does in
  // totalUsd below.
  const rows = balances
    .filter((row) => holdingKey(row) === token.key && (row.amount > 0 || row.added))
    .sort((a, b) => (b.usd || 0) - (a.usd || 0))
  // The rows are sorted by value, so this is the chain with the most valuable balance, or an empty
  // string when nothing is held.
  const chain = rows[0]?.chain ?? ''
  const verified = rows[0]?.verified ?? isTrue
  const onNetwork = rows.find((row) => row.chain === network)
  // Send and swap start from the balance on the selected network, otherwise from the most valuable
  // one. With 5 dollars on the selected BSC and 90 on ETH, the BSC row is used.
  const first = onNetwork ?? rows[0]
  const total = rows.reduce((sum, row) => sum + row.amount, 0)
  const totalUsd = rows.reduce((sum, row) => sum + (row.usd || 0), 0)
  const changeText = formatSignedPercent(price?.usd_24h_change)

  // Asks for fresh balances when the page opens and again if it switches to another symbol.
  useEffect(() => {
    if (symbol) void refreshBalances()
  }, [symbol, refreshBalances])

  // With several rows it gives their number, with one row the chain's name, and with none a
  // general "multi-chain" text.
  const networkLabel = () => {
    if (rows.length > 1) return fmtT(t('{n} 条链'), { n: rows.length })
    return chain ? chainName(chain) : t('多链')
  }

  // Swapping is offered only if there is a row to swap from and its chain is among the swap
  // chains. Sending stays possible without a row, with an empty one in its place. The price line
  // needs a coin id and shows "--" until a price is known; the change is left out until then.
  return (
    <View style={S.screen}>
      <WalletHeader
        title={dispSym(symbol)}
        onBack={onBack}
        logo={<TokenLogo symbol={symbol} verified={verified} chainKey={chain} size={22} />}
      />
      <ScrollView contentContainerStyle={{ padding: 16, paddingBottom: 32 }}>
        <View style={[S.card, { alignItems: 'center', gap: 6 }]}>
          <TokenLogo symbol={symbol} verified={verified} size={56} />
          <Text style={styles.symbol}>{dispSym(symbol)}</Text>
          {!verified && <UnverifiedTag />}
          <View style={{ ...inRow, gap: 6 }}>
            {chain && rows.length === 1 && <ChainLogo chainKey={chain} size={16} />}
            <Text style={S.hint}>{networkLabel()}</Text>
          </View>
          <BigFigure text={amountText(total, symbol)} style={{ textAlign: 'center' }} />
          <Text style={S.hint}>≈ {worthText(total, totalUsd)}</Text>
          {coin && (
            <Text style={S.hint}>
              {`${t('现价')} ${price?.usd === undefined ? '--' : `$${coinPrice(price.usd)}`} `}
              {price?.usd !== undefined && (
                <Text style={{ color: gainColor(changeText) ?? color.muted }}>{changeText}</Text>
              )}
            </Text>
          )}
        </View>
        <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: 12, marginBottom: 16 }}>
          <GradientButton
            style={{ flexGrow: 1 }}
            label={t('发送')}
            onPress={() => open.onSend(first ?? emptyRow(network, symbol))}
          />
          {isAlive(network || chain) && (
            <GradientButton
              tone="quiet"
              style={{ flexGrow: 1 }}
              label={t('接收')}
              onPress={() => open.onReceive(network || chain, symbol)}
            />
          )}
          {first && swapChains().includes(first.chain) && (
            <GradientButton
              tone="quiet"
              style={{ flexGrow: 1 }}
              label={t('兑换')}
              onPress={() => open.onSwap(first)}
            />
          )}
        </View>

        <DetailSection title={t('各链余额')}>
          {rows.map((row) => (
            <ChainRow key={rowKey(row)} row={row} symbol={symbol} />
          ))}
          {rows.length === 0 && <Text style={[S.emptyText, styles.nothing]}>0</Text>}
        </DetailSection>

        {resources && (
          <DetailSection title={t('TRON 资源')}>
            <ResRow label={t('能量')} {...resources.energy} />
            <ResRow label={t('带宽')} {...resources.net} />
          </DetailSection>
        )}

        <DetailTitle title={`${dispSym(symbol)} ${t('相关交易')}`} />
        <Transactions token={token} onTx={open.onTx} />
      </ScrollView>
    </View>
  )
}

/**
 * Shows the balance on one chain. With a contract address the row becomes a button that copies the
 * full address, though only a shortened one is displayed; a row without an address shows no such
 * line and does not react to presses.
 */
function ChainRow({ row, symbol }: { row: BalanceRow; symbol: string }) {
  const t = useT()
  const { chain, tokenAddress } = row
  return (
    <ItemRow
      style={{ paddingVertical: 12 }}
      face={<ChainLogo chainKey={chain} size={26} />}
      title={chainName(chain)}
      about={tokenAddress && `${shortAddress(tokenAddress, 12)} · ${t('复制')}`}
      role={tokenAddress ? 'button' : undefined}
      onPress={tokenAddress ? () => void copyContract(tokenAddress) : undefined}
    >
      <Worth figure={worthText(row.amount, row.usd)} detail={amountText(row.amount, symbol)} />
    </ItemRow>
  )
}

function ResRow({ label, avail, total }: { label: string } & TronResource) {
  // The width of the bar in percent, kept between 0 and 100: 300 of 1500 gives 20. A total of 0
  // gives an empty bar instead of a division by zero.
  const share = total > 0 ? Math.min(100, Math.max(0, (avail / total) * 100)) : 0
  const whole = (amount: number) => formatNumber(amount, 0)
  return (
    <View style={{ paddingVertical: 12, gap: 8 }}>
      <View style={{ flexDirection: 'row', justifyContent: 'space-between' }}>
        <Text style={S.name}>{label}</Text>
        <Text style={S.name}>
          {`${whole(avail)} `}
          <Text style={S.hint}>{`/ ${whole(total)}`}</Text>
        </Text>
      </View>
      <View style={styles.track}>
        <View style={[styles.bar, { width: `${share}%` }]} />
      </View>
    </View>
  )
}

/** Lists the token's transactions, with a button for older ones. */
function Transactions({ token, onTx }: Pick<Props, 'token' | 'onTx'>) {
  const balances = useSession((session) => session.balances)
  const t = useT()
  const today = useToday()
  const pages = useTxPages('all')
  const { items, hasMore, status, loadMore } = pages
  // Filters everything loaded so far on each render. The balances are needed because movedToken
  // recognises fake contracts by the unverified rows in them.
  const transactions = items.filter((tx) => movedToken(tx, token.key, balances))
  // After a failure the user decides when to try again.
  const needsMore = transactions.length < WANTED_TRANSACTIONS && items.length < MAX_SEARCHED
  // With 3 matches among 50 loaded items the search goes on; it stops at 20 matches, at 300 items,
  // at the end of the history or after a failed page.
  const isSearching = hasMore && needsMore && status !== 'moreFailed'

  // Each return of the status to 'ready' runs this again, so pages follow one another until
  // isSearching turns false. The check for 'ready' prevents a second request while one is running.
  useEffect(() => {
    if (isSearching && status === 'ready') void loadMore()
  }, [isSearching, status])

  // "No transactions" may be claimed only once the history has been read to its end. If the search
  // stops at its limit without a match, HistoryEnd is shown instead.
  const isEmpty = transactions.length === 0 && !hasMore && status === 'ready'
  // The matches found so far stay visible above the spinner. Testing isSearching as well keeps the
  // spinner in place between two automatic pages, where HistoryEnd would otherwise flash up.
  return (
    <View>
      {toLines(transactions, t, today).map((line) => (
        <HistoryLine key={line.key} line={line} onOpen={onTx} />
      ))}
      {isEmpty ? (
        <Text style={[S.emptyText, styles.nothing]}>
          {fmtT(t('暂无 {sym} 交易记录'), { sym: dispSym(token.symbol) })}
        </Text>
      ) : status === 'loading' || isSearching ? (
        <ActivityIndicator color={color.primary} style={styles.nothing} />
      ) : (
        <HistoryEnd pages={pages} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  symbol: { fontFamily: ff.bold, fontSize: 18, color: color.text },
  nothing: { paddingVertical: 20 },
  track: { height: 6, borderRadius: 3, overflow: 'hidden', backgroundColor: color.surface2 },
  bar: { height: 6, borderRadius: 3, backgroundColor: color.primary },
})
