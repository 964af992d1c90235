/*
 * Lets the user pick a token, first from their own holdings and then from search results. Both
 * sources are brought into the form of a search hit, so one row component shows them and
 * alertTokenOf converts either kind before onPick receives it. The holdings disappear once
 * something other than spaces is typed. Loading, failure and an empty result share one place below
 * the list, used when a term has no hits.
 */
import { useMemo, useState } from 'react'
import { ScrollView, View } from 'react-native'
import { useSession } from '../../../account/session'
import type { TokenSearchHit } from '../../../api/wallet'
import { tokenNetOf } from '../../../chains/tokenKeys'
import { useTokenSearch } from '../../../dapp/search/useTokenSearch'
import { fmtPrice } from '../../../format/figures'
import { useT } from '../../../i18n/i18n'
import { LoadState } from '../../../ui/EmptyState'
import { Icon } from '../../../ui/Icon'
import { ItemRow, ruled } from '../../../ui/ItemRow'
import { SearchField } from '../../../ui/SearchField'
import { color } from '../../../ui/theme'
import { merge } from '../../../wallet/assets/holdingGroups'
import type { BalanceRow } from '../../../wallet/balances/fetchBalances'
import { type AlertToken, alertTokenOf } from './alertToken'

/**
 * Limits the holdings and the search results separately.
 */
const MAX_RESULTS = 20

/** Searches tokens by name while the user types. */
export function TokenSearch({ onPick }: { onPick: (token: AlertToken) => void }) {
  const t = useT()
  const [typed, setTyped] = useState('')
  const { hits, hasTerm, load, retry } = useTokenSearch(typed)
  const balances = useSession((session) => session.balances)
  // Remembered so that typing doesn't merge the balances again. Only verified tokens with a
  // positive value are kept, and the first breakdown row supplies chain and address, with 'native'
  // for a missing address. The price is the total value divided by the total amount: 50 for 200
  // units gives 0.25.
  const held = useMemo(() => heldTokens(balances), [balances])

  return (
    <View style={{ gap: 10 }}>
      <SearchField autoFocus value={typed} onChangeText={setTyped} placeholder={t('搜索代币')} />
      <ScrollView keyboardShouldPersistTaps="handled" style={{ height: 340 }}>
        {!typed.trim() &&
          held.map((hit) => (
            <HitRow key={hit.tokenAddress} hit={hit} onPress={() => onPick(alertTokenOf(hit))} />
          ))}
        {hits.slice(0, MAX_RESULTS).map((hit) => (
          <HitRow
            key={`${hit.poolAddress} ${hit.network} ${hit.tokenAddress}`}
            hit={hit}
            onPress={() => onPick(alertTokenOf(hit))}
          />
        ))}
        {hasTerm && hits.length === 0 && (
          <LoadState load={load} empty={t('无匹配代币')} onRetry={retry} />
        )}
      </ScrollView>
    </View>
  )
}

/** Suggests the user's own tokens before they search. */
const heldTokens = (balances: readonly BalanceRow[]): TokenSearchHit[] =>
  merge(balances)
    .filter(({ verified }) => verified)
    .flatMap(({ symbol, totalRaw, totalUsd, breakdown: [row] }) =>
      row && row.category === 'token' && totalUsd > 0
        ? {
            network: tokenNetOf(row.chain),
            tokenAddress: row.tokenAddress || 'native',
            baseSymbol: symbol,
            priceUsd: totalUsd / totalRaw,
          }
        : [],
    )
    .slice(0, MAX_RESULTS)

/**
 * Shows the network in capitals with spaces for underscores: 'polygon_pos' becomes 'POLYGON POS'.
 * The price follows after a dot.
 */
function HitRow({ hit, onPress }: { hit: TokenSearchHit; onPress: () => void }) {
  const { baseSymbol = '', network, priceUsd } = hit
  // A price of 0 is treated like a missing one and leaves out the separator too.
  const price = priceUsd ? `  ·  $${fmtPrice(priceUsd)}` : ''
  return (
    <ItemRow
      role="button"
      title={baseSymbol.toUpperCase()}
      about={network.toUpperCase().replaceAll('_', ' ') + price}
      onPress={onPress}
      style={ruled}
    >
      <Icon name="plus" size={18} color={color.primary} />
    </ItemRow>
  )
}
