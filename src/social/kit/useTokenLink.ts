import { tokenDetailTarget } from '../../chains/tokenKeys'
import { useStack } from '../../navigation/useStack'

type Named = Partial<Record<'tokenKey' | 'symbol' | 'chain' | 'hint', string | null>>

/** The way to a token's page, or undefined where nothing names the token. */
export function useTokenLink() {
  const { navigate } = useStack()
  return ({ tokenKey, symbol, chain, hint }: Named) => {
    const target = tokenDetailTarget(tokenKey, symbol, { chain: chain || null, hint })
    return target ? () => navigate('TokenDetail', target) : undefined
  }
}
