import { tokenDetailTarget } from '../../chains/tokenKeys'
import { useStack } from '../../navigation/useStack'

type Named = Partial<Record<'tokenKey' | 'symbol' | 'chain' | 'hint', string | null>>

/** Returns a function that opens the token's page, or undefined if the token is unknown. */
export function useTokenLink() {
  const { navigate } = useStack()
  return ({ tokenKey, symbol, chain, hint }: Named) => {
    const target = tokenDetailTarget(tokenKey, symbol, { chain: chain || null, hint })
    return target ? () => navigate('TokenDetail', target) : undefined
  }
}
