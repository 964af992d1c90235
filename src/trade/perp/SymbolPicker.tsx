/*
 * Lets the user search the markets, narrow them by category and choose one. Search text and
 * category are local state; the list is derived from them and from the symbols and tickers in
 * `markets`. Choosing a row reports the symbol to `markets` and closes the sheet, which also
 * resets both filters.
 */
import { useMemo, useState } from 'react'
import { FlatList, Pressable, StyleSheet, View } from 'react-native'
import { TokenLogo } from '../../chains/logos/TokenLogo'
import { formatSignedPercent } from '../../format/figures'
import { useT } from '../../i18n/i18n'
import { Gain } from '../../social/kit/Gain'
import { ItemRow } from '../../ui/ItemRow'
import { SearchField } from '../../ui/SearchField'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { besideKeyboard } from '../../ui/TextInput'
import { TR, tc } from '../../ui/tradePalette'
import type { PerpSymbol, PerpTicker } from '../exchange/records'
import { priceText } from './priceText'
import type { Markets } from './useMarkets'

/**
 * Apart from 'all', each key is compared with the `category` of a symbol, so it must be spelled
 * the same. The labels are translation keys.
 */
const CATEGORIES = [
  { key: 'all', label: '全部' },
  { key: 'crypto', label: '加密' },
  { key: 'stock', label: '股票' },
  { key: 'commodity', label: '商品' },
]

type Props = { visible: boolean; markets: Markets; onClose: () => void }

export function SymbolPicker({ visible, markets, onClose }: Props) {
  const t = useT()
  const { symbols, tickers } = markets
  const [search, setSearch] = useState('')
  const [category, setCategory] = useState('all')

  // Most traded markets come first. As `tickers` is a dependency, the order can shift while the
  // sheet is open, whenever new volumes arrive.
  const found = useMemo(() => {
    // Both sides are compared in upper case, so "btc" finds BTC. An empty search is contained in
    // every symbol and therefore filters nothing.
    const text = search.trim().toUpperCase()
    // A market without a volume gets -1 and sorts below one with a real volume of 0.
    const volume = ({ symbol }: PerpSymbol) => tickers[symbol]?.vol24h ?? -1
    // Filtering first creates a new array, so the in-place sort leaves `markets.symbols`
    // untouched. Equal volumes fall back to the symbol's name, which keeps the order stable.
    return symbols
      .filter((each) => category === 'all' || each.category === category)
      .filter(({ symbol }) => symbol.toUpperCase().includes(text))
      .sort((a, b) => volume(b) - volume(a) || a.symbol.localeCompare(b.symbol))
  }, [symbols, tickers, search, category])

  // Used for dismissing as well as choosing. The filters are state of this component, not of the
  // sheet, so without the reset they could still apply at the next opening.
  function close() {
    setSearch('')
    setCategory('all')
    onClose()
  }

  // A category chip appears only if some market belongs to it, so no chip leads to an empty list
  // by itself; 'all' is always there.
  return (
    <Sheet visible={visible} onClose={close} title={t('选择合约')}>
      <SearchField value={search} onChangeText={setSearch} placeholder={t('搜索合约')} />
      <View style={styles.chips}>
        {CATEGORIES.filter(
          ({ key }) => key === 'all' || symbols.some((each) => each.category === key),
        ).map(({ key, label }) => (
          <Pressable
            key={key}
            role="radio"
            aria-checked={key === category}
            onPress={() => setCategory(key)}
            style={[styles.chip, { backgroundColor: key === category ? tc.btnBlue : tc.inputBg }]}
          >
            <Text style={{ fontWeight: '600', color: key === category ? tc.onBlue : tc.sub }}>
              {t(label)}
            </Text>
          </Pressable>
        ))}
      </View>
      <FlatList
        data={found}
        keyExtractor={({ symbol }) => symbol}
        {...besideKeyboard}
        style={styles.list}
        renderItem={({ item }) => (
          <MarketRow
            market={item}
            ticker={tickers[item.symbol]}
            onPress={() => {
              // Goes through the local `close`, not `onClose`, so that the filters are reset too.
              markets.choose(item.symbol)
              close()
            }}
          />
        )}
        ListEmptyComponent={<Text style={styles.none}>{t('无结果')}</Text>}
      />
    </Sheet>
  )
}

type RowProps = { market: PerpSymbol; ticker?: PerpTicker; onPress: () => void }

/**
 * Also works without a ticker: the price then reads '--' and the daily change is left out.
 */
function MarketRow({ market: { symbol, maxLeverage }, ticker, onPress }: RowProps) {
  const t = useT()
  // The last trade price is preferred, and the mark price steps in when it is null or undefined.
  const price = ticker?.last ?? ticker?.markPx
  const change = ticker && formatSignedPercent(ticker.change24hPct)
  return (
    <ItemRow
      role="button"
      onPress={onPress}
      testID={`perp-market-${symbol}`}
      style={{ paddingVertical: 10 }}
      face={<TokenLogo symbol={symbol} size={30} />}
      title={symbol}
      marks={<Text style={{ color: tc.sub }}>{`· ${t('永续')}`}</Text>}
      about={`${t('最大')} ${maxLeverage}x`}
    >
      <View style={{ alignItems: 'flex-end' }}>
        <Text style={{ fontWeight: '700' }}>
          {price === undefined ? '--' : `$${priceText(symbol, price)}`}
        </Text>
        {change && <Gain text={change} style={{ fontSize: 12, marginTop: 2 }} />}
      </View>
    </ItemRow>
  )
}

const styles = StyleSheet.create({
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, marginVertical: 12 },
  chip: { borderRadius: TR.radius.chip, paddingHorizontal: 14, paddingVertical: 7 },
  list: { height: 420, flexShrink: 1 },
  none: { textAlign: 'center', paddingVertical: 40, color: tc.sub },
})
