/*
 * Lets the user pick a token from the balances combined with the listed tokens of a network. The
 * network filter decides which list is loaded; tokenChoices merges it with the balances, and
 * matchingChoices then applies the filter and the search text. The filter is changed in a
 * NetworkPicker that opens from within this panel. Picking a token reports it and closes the
 * panel.
 */
import { useEffect, useMemo, useState } from 'react'
import { FlatList, StyleSheet, View } from 'react-native'
import { type ListedToken, Tokens } from '../../api/wallet'
import { dispSym, getChain } from '../../chains/catalogue'
import { ChainLogo } from '../../chains/logos/ChainLogo'
import { TokenLogo } from '../../chains/logos/TokenLogo'
import { normalAddress } from '../../chains/tokenKeys'
import { shortAddress } from '../../format/shortAddress'
import { useT } from '../../i18n/i18n'
import { CloseButton } from '../../ui/CloseButton'
import { LoadState } from '../../ui/EmptyState'
import { Icon } from '../../ui/Icon'
import { SearchField } from '../../ui/SearchField'
import { OneLine, Text } from '../../ui/Text'
import { besideKeyboard } from '../../ui/TextInput'
import { Touch } from '../../ui/Touch'
import { inRow } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import { answerOf, useLoad } from '../../ui/useLoad'
import { amountText, worthText } from '../assets/amountText'
import { type BalanceRow, rowKey } from '../balances/fetchBalances'
import { useBalancesStatus } from '../TotalValue'
import { UnverifiedTag } from '../UnverifiedTag'
import { findNetwork, isOwnNetwork, OWN_NETWORK_NOTE } from './customNetworks'
import { NetworkPicker } from './NetworkPicker'
import { ChoiceRow, TopPanel } from './TopPanel'
import { ALL, matchingChoices, type PickerToken, tokenChoices } from './tokenChoices'

export type { PickerToken } from './tokenChoices'

type Props = {
  visible: boolean
  /**
   * These feed the choices together with the loaded list, so they can be offered even while that
   * list is loading or has failed.
   */
  balances: readonly BalanceRow[]
  /** Without an address, all tokens with this symbol are marked. */
  selected?: { symbol?: string; chain?: string; tokenAddress?: string }
  /** The first network: a chain key, or "ALL". */
  defaultChain?: string
  /** Chain keys of the network filter. */
  allChains: readonly string[]
  /**
   * Called before onClose. The token may be on a network other than defaultChain, since the user
   * can change the filter.
   */
  onPick: (token: PickerToken) => void
  onClose: () => void
}

export function TokenPicker({
  visible,
  balances,
  selected,
  defaultChain = ALL,
  allChains,
  onPick,
  onClose,
}: Props) {
  const t = useT()
  // The initial value counts only for the first render; the effect below applies later values of
  // defaultChain.
  const [network, setNetwork] = useState(defaultChain)
  const [search, setSearch] = useState('')
  const [choosesNetwork, setChoosesNetwork] = useState(false)
  // The network is the key, so a change of filter loads another list. While the picker is hidden,
  // the key is null and nothing is requested.
  const { load, retry } = useLoad(visible ? network : null, () => listTokens(network))
  const listed = answerOf(load)

  // Resets the network when it opens, and keeps the search text.
  useEffect(() => {
    // Drops a filter that was chosen during an earlier opening. It also follows defaultChain if
    // that changes while the picker is open.
    if (visible) setNetwork(defaultChain)
  }, [visible, defaultChain])

  // The fallback to an empty array belongs inside the memo. Outside it, each render without an
  // answer would create a new array and merge everything again.
  const choices = useMemo(() => tokenChoices(balances, listed ?? []), [balances, listed])
  // Separate from the merge, so that typing in the search field repeats only the filtering.
  const shown = useMemo(() => matchingChoices(choices, network, search), [choices, network, search])

  function pick(token: PickerToken) {
    onPick(token)
    onClose()
  }

  const isOwn = isOwnNetwork(network)
  // With "USDC" on "BASE" selected and no address, each USDC row on that network is marked. With
  // an address, only rows whose normalised address is equal are. If nothing is selected, the
  // comparison of symbols already fails, so selected.chain isn't read.
  const isSelected = (token: PickerToken) =>
    token.symbol === selected?.symbol &&
    token.chain === selected.chain &&
    (selected.tokenAddress === undefined ||
      normalAddress(selected.tokenAddress) === normalAddress(token.tokenAddress))

  // Loading, errors and the empty text appear only when there are no rows, so a failed request
  // goes unmentioned while balances still match. The empty text depends first on whether there is
  // a search, and then on whether the user added the network. The inner NetworkPicker sets only
  // the filter and leaves this panel open.
  return (
    <TopPanel
      visible={visible}
      onClose={onClose}
      title={t('选择币种')}
      right={<CloseButton onPress={onClose} />}
    >
      <SearchField
        value={search}
        onChangeText={setSearch}
        placeholder={t('搜索币种 / 合约地址')}
        style={{ marginHorizontal: 20 }}
      />
      <Touch
        onPress={() => setChoosesNetwork(true)}
        style={({ pressed }) => [
          styles.network,
          { backgroundColor: tc.chipBg },
          pressed && { opacity: 0.8 },
        ]}
      >
        {network !== ALL && <ChainLogo chainKey={network} size={18} />}
        <Text style={styles.networkText}>
          {network === ALL ? t('所有网络') : (findNetwork(network)?.name ?? network)}
        </Text>
        <Icon name="chevron-down" size={14} color={tc.chipText} />
      </Touch>

      <FlatList
        data={shown}
        keyExtractor={rowKey}
        {...besideKeyboard}
        initialNumToRender={12}
        contentContainerStyle={styles.list}
        ListEmptyComponent={
          <LoadState
            load={load}
            empty={t(search ? '没找到该代币' : isOwn ? OWN_NETWORK_NOTE : '这条链上暂无代币')}
            onRetry={() => void retry()}
          />
        }
        renderItem={({ item }) => (
          <TokenRow token={item} selected={isSelected(item)} onPress={() => pick(item)} />
        )}
      />

      <NetworkPicker
        visible={choosesNetwork}
        chains={allChains}
        selected={network}
        includeAll
        onPick={setNetwork}
        onClose={() => setChoosesNetwork(false)}
      />
    </TopPanel>
  )
}

/**
 * For all networks, the entries are used as they come. For a network that the user added, the list
 * is empty without a request. An answer without a list counts as empty too.
 */
async function listTokens(network: string): Promise<ListedToken[]> {
  if (network === ALL) return (await Tokens.all()).list ?? []
  if (isOwnNetwork(network)) return []
  const { list = [] } = await Tokens.list(network)
  // The chain is set last, so the requested network wins over one in the answer. Each token needs
  // it, as rows are compared and labelled by chain.
  return list.map((token) => ({ ...token, chain: network }))
}

type RowProps = { token: PickerToken; selected: boolean; onPress: () => void }

function TokenRow({ token, selected, onPress }: RowProps) {
  const { symbol, chain, tokenAddress, balance, balanceUsd, logoUrl, verified } = token
  // A chain that isn't in the catalogue is shown by its key.
  const network = getChain(chain)?.name ?? chain
  // Until the balances have loaded, the row shows "--" and no worth, so that an unknown balance
  // isn't mistaken for zero.
  const isKnown = useBalancesStatus() === 'loaded'
  // An unverified token shows its shortened address beside the network, because several tokens can
  // share a symbol. A missing verified flag is treated like false.
  return (
    <ChoiceRow
      isSelected={selected}
      onPress={onPress}
      face={
        <TokenLogo
          symbol={symbol}
          verified={verified}
          chainKey={chain}
          size={40}
          uri={logoUrl}
          addr={tokenAddress}
        />
      }
      title={dispSym(symbol)}
      marks={!verified && <UnverifiedTag />}
      about={verified ? network : `${network} · ${shortAddress(tokenAddress)}`}
    >
      <View style={styles.figures}>
        <OneLine style={[styles.balance, { color: balance ? tc.text : tc.sub }]}>
          {isKnown ? amountText(balance, symbol) : '--'}
        </OneLine>
        <Text style={{ fontSize: 12, color: tc.sub }}>
          {isKnown && worthText(balance, balanceUsd)}
        </Text>
      </View>
    </ChoiceRow>
  )
}

/**
 * The width limit on the figures leaves room for the token's name when an amount is long.
 */
const styles = StyleSheet.create({
  network: {
    ...inRow,
    alignSelf: 'flex-start',
    gap: 6,
    height: 34,
    borderRadius: 17,
    paddingHorizontal: 12,
    marginHorizontal: 20,
    marginVertical: 12,
  },
  networkText: { fontSize: 13, fontWeight: '700', color: tc.chipText },
  list: { paddingHorizontal: 10, paddingBottom: 16 },
  figures: { alignItems: 'flex-end', gap: 2, maxWidth: '45%' },
  balance: { fontSize: 15, fontWeight: '600' },
})
