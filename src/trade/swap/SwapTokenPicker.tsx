/*
 * Lists the tokens of one chain for one half of the swap, filtered by the search text and ordered
 * by how much the user holds. If the text looks like a contract and no listed token matches, the
 * contract is looked up and the result is offered as a row to add. Choosing a token hands it to
 * the swap object and closes the sheet; choosing a chain changes the swap at once and leaves the
 * sheet open. On the pay side, listed and looked-up tokens both have to pass payable.
 */
import { useMemo, useState } from 'react'
import { ActivityIndicator, FlatList, Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import type { SwapToken } from '../../api/wallet'
import { dispSym, getChain } from '../../chains/catalogue'
import { ChainLogo } from '../../chains/logos/ChainLogo'
import { TokenLogo } from '../../chains/logos/TokenLogo'
import { swapChains } from '../../chains/swapChains'
import { useChains } from '../../chains/useChains'
import { compareAmounts, formatBalance } from '../../format/amounts'
import { shortAddress } from '../../format/shortAddress'
import { useT } from '../../i18n/i18n'
import { ItemRow } from '../../ui/ItemRow'
import { SearchField } from '../../ui/SearchField'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { besideKeyboard } from '../../ui/TextInput'
import { inRow } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'
import { holdingOf } from '../../wallet/balances/holdingOf'
import { UnverifiedTag } from '../../wallet/UnverifiedTag'
import { isPositive } from './amountEntry'
import { payable } from './tokens'
import { looksLikeContract, useContractLookup } from './useContractLookup'
import type { Half, Swap } from './useSwap'

/**
 * One shared array, because a new [] in each render would change a dependency of the useMemo below
 * and run it every time while the list is missing.
 */
const NONE: readonly SwapToken[] = []

type Props = {
  /** The side to choose a token for, or null while the sheet is closed. */
  half: Half | null
  swap: Swap
  onClose: () => void
}

export function SwapTokenPicker({ half, swap, onClose }: Props) {
  const t = useT()
  const [search, setSearch] = useState('')
  const balances = useSession((session) => session.balances)
  // Keeps the content during the closing animation.
  const [shown, setShown] = useState<Half>('pay')
  // React allows a component to set its own state while rendering and then renders it again before
  // its children, so the other half's tokens don't flash up. The comparison prevents an endless
  // loop, and null leaves the last half in place.
  if (half && half !== shown) setShown(half)
  const chains = useChains()
  const { chain } = swap[shown]
  const list = swap.lists[shown]
  // A missing list means that it is still loading, which the empty view tells apart from a list
  // without matches.
  const tokens = list ?? NONE

  const found = useMemo(() => {
    // A blank search becomes an empty text, which every token contains, so the whole list stays.
    const text = search.trim().toLowerCase()
    // The text may match the symbol, its displayed form or the address. Sorting works on the new
    // array from filter and map, so the list of the swap object keeps its order. Comparing b with
    // a puts large holdings first: 0, 5, 2 becomes 5, 2, 0.
    return tokens
      .filter((token) => shown === 'receive' || payable(token, chain, balances))
      .filter(({ symbol, address }) =>
        `${symbol} ${dispSym(symbol)} ${address}`.toLowerCase().includes(text),
      )
      .map((token) => ({ token, balance: holdingOf(token, chain, balances) }))
      .sort((a, b) => compareAmounts(b.balance, a.balance))
  }, [tokens, search, shown, chain, balances])

  const isContract = looksLikeContract(chain, search)
  // The lookup gets the address only when the filter above finds nothing, so a contract that is
  // already listed isn't asked for again.
  const lookup = useContractLookup(chain, isContract && !found.length ? search.trim() : '')

  // Uses shown and not half, because half is null once the sheet is closing.
  const pick = (token: SwapToken) => {
    swap.chooseToken(shown, token)
    onClose()
  }

  return (
    <Sheet visible={half !== null} onClose={onClose} title={t('选择币种')}>
      <ChainSelect
        chains={swapChains(chains)}
        value={chain}
        onPick={(next) => next !== chain && swap.chooseChain(shown, next)}
      />
      <SearchField
        value={search}
        onChangeText={setSearch}
        placeholder={t('搜索币种 / 粘贴合约地址')}
        style={{ marginVertical: 12 }}
      />
      <FlatList
        data={found}
        keyExtractor={({ token }) => token.address}
        {...besideKeyboard}
        style={styles.list}
        renderItem={({ item: { token, balance } }) => (
          <TokenRow
            token={token}
            chain={chain}
            end={isPositive(balance) ? formatBalance(balance) : ''}
            onPress={() => pick(token)}
          />
        )}
        ListEmptyComponent={
          lookup.status === 'found' &&
          (shown === 'receive' || payable(lookup.token, chain, balances)) ? (
            <TokenRow
              token={lookup.token}
              chain={chain}
              detail={lookup.token.name}
              end={t('添加')}
              onPress={() => {
                // Copies only these fields, so the name, which serves as detail in this row,
                // doesn't go along into the chosen token.
                const { symbol, address, decimals, verified } = lookup.token
                pick({ symbol, address, decimals, verified })
              }}
            />
          ) : (
            <Empty
              waitsFor={
                lookup.status === 'asking' ? '正在按合约地址解析…' : list ? undefined : '加载中…'
              }
              isContract={isContract}
            />
          )
        }
      />
    </Sheet>
  )
}

/**
 * Waiting comes first: with waitsFor there is a spinner and its text. Otherwise the text depends
 * on the search, since a contract that wasn't found needs another answer than an empty list. The
 * texts arrive untranslated and pass through t here.
 */
function Empty({ waitsFor, isContract }: { waitsFor?: string; isContract: boolean }) {
  const t = useT()
  return (
    <View style={styles.empty}>
      {waitsFor && <ActivityIndicator color={tc.link} />}
      <Text style={{ color: tc.sub }}>{t(waitsFor ?? (isContract ? '未找到该代币' : '暂无'))}</Text>
    </View>
  )
}

type RowProps = {
  token: SwapToken
  chain: string
  /**
   * Besides being the second line, it gives the text at the end the colour of an action.
   */
  detail?: string
  /**
   * The held amount, the word for adding, or an empty text if nothing is held.
   */
  end: string
  onPress: () => void
}

/**
 * For an unverified token the short address replaces the detail, since the address is what
 * distinguishes it from the token it may imitate.
 */
function TokenRow({ token, chain, detail, end, onPress }: RowProps) {
  // Anybody can create a token with the name of a known one.
  const isFake = token.verified === false
  return (
    <ItemRow
      role="button"
      onPress={onPress}
      style={{ minHeight: 56 }}
      face={
        <TokenLogo
          symbol={token.symbol}
          chainKey={chain}
          addr={token.isNative ? '' : token.address}
          uri={token.logo}
          verified={token.verified}
          size={34}
        />
      }
      title={dispSym(token.symbol)}
      marks={isFake && <UnverifiedTag />}
      about={isFake ? shortAddress(token.address) : detail}
    >
      <Text style={{ color: detail ? tc.btnBlue : tc.sub, fontWeight: '600' }}>{end}</Text>
    </ItemRow>
  )
}

type ChainSelectProps = {
  chains: readonly string[]
  value: string
  /**
   * Also called for the chain that is already selected; the picker ignores that case.
   */
  onPick: (chain: string) => void
}

/**
 * With 'handled', a tap on a chain works while the keyboard is open; by default the first tap
 * would only close the keyboard. Growing and shrinking are off, so the row keeps the height of its
 * chips beside the list.
 */
function ChainSelect({ chains, value, onPick }: ChainSelectProps) {
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={{ flexGrow: 0, flexShrink: 0 }}
      contentContainerStyle={{ gap: 8 }}
    >
      {chains.map((chain) => {
        const on = chain === value
        return (
          <Pressable
            key={chain}
            role="radio"
            aria-checked={on}
            onPress={() => onPick(chain)}
            style={[styles.chip, { backgroundColor: on ? tc.btnBlue : tc.inputBg }]}
          >
            <ChainLogo chainKey={chain} size={18} />
            <Text style={[styles.name, { color: on ? tc.onBlue : tc.text }]}>
              {getChain(chain)?.name ?? chain}
            </Text>
          </Pressable>
        )
      })}
    </ScrollView>
  )
}

/**
 * The fixed height of the list keeps the sheet from changing size while a search reduces the rows.
 */
const styles = StyleSheet.create({
  list: { height: 420, maxHeight: 420 },
  empty: { alignItems: 'center', gap: 10, paddingVertical: 40 },
  chip: { ...inRow, gap: 6, paddingHorizontal: 12, height: 36, borderRadius: TR.radius.pill },
  name: { fontSize: 13, fontWeight: '600' },
})
