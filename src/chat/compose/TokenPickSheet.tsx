/*
 * Lets the user choose one token in a sheet and hands it to the caller. A search hit, a tapped
 * holding and a typed contract address all feed the same state in useTokenPick; the sheet displays
 * that state and passes input back to it. The button stays disabled until the hook yields a token.
 * Confirming reports that token through onPick, then clears the state and closes, while dismissing
 * skips the report.
 */
import { useEffect, useRef } from 'react'
import { ActivityIndicator, ScrollView, StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import type { ChainKey } from '../../chains/chainTable'
import { TokenLogo } from '../../chains/logos/TokenLogo'
import { useT } from '../../i18n/i18n'
import { formatHolding } from '../../redpacket/packets/draft'
import { Sheet } from '../../ui/Sheet'
import { Pill } from '../../ui/segments'
import { OneLine, Text } from '../../ui/Text'
import { besideKeyboard, TextInput } from '../../ui/TextInput'
import { Touch } from '../../ui/Touch'
import { centred, color, inRow, S } from '../../ui/theme'
import type { BalanceRow } from '../../wallet/balances/fetchBalances'
import { FindToken } from './FindToken'
import { type PickedToken, pickableHoldings, useTokenPick } from './useTokenPick'

type Props = {
  visible: boolean
  onClose: () => void
  /**
   * Called with the token before onClose, and not at all when the sheet is dismissed.
   */
  onPick: (token: PickedToken) => void
  /** Also asks for the minimum holding to join. */
  withMin?: boolean
  /** Source texts for the title and the button. */
  title?: string
  action?: string
  /** A source text, shown at the top. */
  note?: string
}

/**
 * The pills appear in this order. The list is separate from the chain table, so a chain added
 * there shows up here only if its key is added too.
 */
const CHAINS: ChainKey[] = [
  'BSC',
  'ETH',
  'BASE',
  'ARBITRUM',
  'POLYGON',
  'OPTIMISM',
  'AVALANCHE',
  'SOL',
]

/** Picks a token by its name, from the user's holdings, or by its contract address. */
export function TokenPickSheet({
  visible,
  onClose,
  onPick,
  withMin = false,
  title = '选择代币',
  action = '设为群代币',
  note,
}: Props) {
  const t = useT()
  // Selects the balances alone, so that other changes of the session do not render the sheet
  // again.
  const balances = useSession((state) => state.balances)
  // The hook gets the same flag that shows the minimum field below, so both agree on whether a
  // minimum is asked for.
  const pick = useTokenPick(withMin)
  const { chain, contract, details, lookup, token } = pick
  // Recomputed at each render, so new balances appear while the sheet is open. An empty list hides
  // the whole section, including its label.
  const holdings = pickableHoldings(balances)

  // The result is below the list of holdings.
  const scroll = useRef<ScrollView>(null)
  // Depends on lookup alone: renders that leave it at 'done', such as those for new balances, do
  // not scroll again and pull the user away from the list.
  useEffect(() => {
    if (lookup === 'done') scroll.current?.scrollToEnd()
  }, [lookup])

  // The hook's state lives in this component, not in the sheet's content, so it would outlast a
  // change of visible to false. Both ways of closing come through here to clear it.
  const close = () => {
    pick.clear()
    onClose()
  }

  // The token is passed on before close clears the pick. The check also narrows the type, since
  // the hook may have no token yet.
  const confirm = () => {
    if (!token) return
    onPick(token)
    close()
  }

  // The double negations turn an empty string into false, because React Native does not accept a
  // bare string outside Text. Starting a search empties the contract field. Holdings are keyed by
  // chain and address, as one address can occur on several chains. The preview also appears after
  // a finished lookup without a symbol, so that the user can type one. The resolve button needs
  // more than spaces in the field and is locked while a lookup runs.
  return (
    <Sheet
      visible={visible}
      onClose={close}
      title={t(title)}
      cta={t(action)}
      ctaDisabled={!token}
      onCta={confirm}
    >
      <ScrollView
        ref={scroll}
        style={styles.scroll}
        {...besideKeyboard}
        showsVerticalScrollIndicator={false}
      >
        {!!note && <Text style={styles.note}>{t(note)}</Text>}
        <FindToken onSearch={() => pick.setContract('')} onPick={pick.pickHit} />
        {holdings.length > 0 && (
          <>
            <Text style={S.label}>{t('我的持仓')}</Text>
            <View style={styles.holdings}>
              {holdings.map((row) => (
                <Holding
                  key={`${row.chain} ${row.tokenAddress}`}
                  row={row}
                  onPress={() => pick.pickHolding(row)}
                />
              ))}
            </View>
          </>
        )}

        <Text style={S.label}>{t('链')}</Text>
        <ScrollView
          horizontal
          keyboardShouldPersistTaps="handled"
          showsHorizontalScrollIndicator={false}
          contentContainerStyle={styles.chains}
        >
          {CHAINS.map((each) => (
            <Pill
              key={each}
              role="radio"
              on={each === chain}
              label={each}
              onPress={() => pick.setChain(each)}
            />
          ))}
        </ScrollView>

        <Text style={S.label}>{t('合约地址')}</Text>
        <View style={styles.row}>
          <TextInput
            aria-label={t('合约地址')}
            value={contract}
            onChangeText={pick.setContract}
            placeholder="0x…"
            verbatim
            style={[S.input, styles.field]}
          />
          <Touch
            aria-label={t('解析')}
            disabled={!contract.trim() || lookup === 'running'}
            onPress={() => void pick.resolve()}
            style={[styles.resolve, !contract.trim() && S.btnDisabled]}
          >
            {lookup === 'running' ? (
              <ActivityIndicator color={color.onPrimary} />
            ) : (
              <Text style={S.btnText}>{t('解析')}</Text>
            )}
          </Touch>
        </View>

        {(lookup === 'done' || !!details.symbol) && (
          <View style={styles.preview}>
            <TokenLogo symbol={details.symbol} uri={details.logo} addr={contract} size={40} />
            <View style={styles.facts}>
              <TextInput
                aria-label={t('代币符号')}
                value={details.symbol}
                onChangeText={pick.setSymbol}
                placeholder={t('符号 如 USDT')}
                autoCapitalize="characters"
                autoCorrect={false}
                style={S.input}
              />
              {!!details.name && <OneLine style={S.small}>{details.name}</OneLine>}
            </View>
          </View>
        )}

        {withMin && (
          <>
            <Text style={S.label}>{t('最低持仓(达标才能加入)')}</Text>
            <TextInput
              aria-label={t('最低持仓(达标才能加入)')}
              value={pick.min}
              onChangeText={pick.setMin}
              placeholder={t('如 100')}
              keyboardType="decimal-pad"
              style={S.input}
            />
          </>
        )}
      </ScrollView>
    </Sheet>
  )
}

/**
 * A holding the user can tap to pick it. The amount is shown only for a verified token; an
 * unverified one has a label in that place.
 */
function Holding({ row, onPress }: { row: BalanceRow; onPress: () => void }) {
  const t = useT()
  const { symbol, chain, logoUrl, tokenAddress, amount, verified } = row
  return (
    <Touch onPress={onPress} style={styles.holding}>
      <TokenLogo
        symbol={symbol}
        verified={verified}
        chainKey={chain}
        uri={logoUrl}
        addr={tokenAddress}
        size={26}
      />
      <View style={styles.held}>
        <OneLine style={styles.symbol}>{symbol.toUpperCase()}</OneLine>
        <OneLine style={S.small}>{verified ? formatHolding(amount) : t('未验证')}</OneLine>
      </View>
    </Touch>
  )
}

/**
 * The maximum height makes long content scroll inside the sheet. In a holding, maxWidth and
 * flexShrink together keep a long symbol within the row. The undefined width of the field
 * overrides any width from S.input, because later styles win, and leaves the sizing to flex.
 */
const styles = StyleSheet.create({
  scroll: { maxHeight: 440 },
  note: { marginBottom: 14, fontSize: 13, lineHeight: 18, color: color.muted },
  holdings: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginBottom: 16 },
  holding: {
    ...inRow,
    gap: 8,
    maxWidth: '100%',
    paddingVertical: 8,
    paddingHorizontal: 10,
    borderRadius: 12,
    backgroundColor: color.surface2,
  },
  held: { flexShrink: 1 },
  symbol: { color: color.text, fontSize: 13, fontWeight: '700' },
  chains: { gap: 8, marginBottom: 16 },
  row: { flexDirection: 'row', gap: 8, marginBottom: 16 },
  field: { flex: 1, width: undefined },
  resolve: {
    ...centred,
    minWidth: 76,
    paddingHorizontal: 14,
    borderRadius: 10,
    backgroundColor: color.primaryH,
  },
  preview: { flexDirection: 'row', gap: 12, marginBottom: 16 },
  facts: { flex: 1, gap: 4 },
})
