/*
 * Searches for tokens while the user types and lists the first hits below the field. The typed
 * text is local and feeds useTokenSearch; a picked hit goes to the caller, which has to keep it.
 */
import { useState } from 'react'
import { View } from 'react-native'
import type { TokenSearchHit } from '../../api/wallet'
import { TokenHit } from '../../dapp/search/TokenHit'
import { useTokenSearch } from '../../dapp/search/useTokenSearch'
import { useT } from '../../i18n/i18n'
import { LoadState } from '../../ui/EmptyState'
import { SearchField } from '../../ui/SearchField'

const MAX_HITS = 5

type Props = {
  /** Called when the user searches for another token. */
  onSearch: () => void
  onPick: (hit: TokenSearchHit) => void
}

/** Finds a token by its name or symbol. */
export function FindToken({ onSearch, onPick }: Props) {
  const t = useT()
  const [typed, setTyped] = useState('')
  // hasTerm tells an empty field from a search without hits: the load state with its retry shows
  // only for the latter.
  const { hits, hasTerm, load, retry } = useTokenSearch(typed)

  const pick = (hit: TokenSearchHit) => {
    // Resets the term directly and not through onChangeText, so onSearch isn't called for it and
    // the caller can take onSearch as a sign of typing.
    setTyped('')
    onPick(hit)
  }

  return (
    <View style={{ marginBottom: 16 }}>
      <SearchField
        testID="find-token"
        value={typed}
        onChangeText={(text) => {
          setTyped(text)
          onSearch()
        }}
        placeholder={t('搜索代币')}
      />
      {hits.slice(0, MAX_HITS).map((hit) => (
        <TokenHit key={`${hit.network} ${hit.tokenAddress}`} hit={hit} onPick={pick} />
      ))}
      {hasTerm && !hits.length && <LoadState load={load} empty={t('无匹配代币')} onRetry={retry} />}
    </View>
  )
}
