import { memo } from 'react'
import { View } from 'react-native'
import { pickColor } from '../catalogue'
import { logoUrl, tokenLogo, tokenLogoByContract, tokenLogoBySymbol } from '../logos'
import { useChain } from '../useChains'
import { ChainLogo, Fallback } from './ChainLogo'
import { LogoImage } from './LogoImage'

type Text = string | null | undefined

const logosOf = (symbol: Text, chain: Text, contract: Text, uri: Text) => [
  uri || undefined,
  logoUrl(symbol),
  tokenLogoByContract(chain, contract, symbol),
  tokenLogoBySymbol(symbol, chain),
  tokenLogo(symbol),
]

/** Returns the URL that `TokenLogo` tries first. */
export function tokenLogoUri(symbol: Text, chain?: Text, contract?: Text, uri?: Text) {
  return logosOf(symbol, chain, contract, uri).find(Boolean)
}

type Props = {
  symbol: Text
  /** Shows the chain's logo as a badge. */
  chainKey?: Text
  size?: number
  /** A logo that the caller already knows. */
  uri?: Text
  /** The token's contract. */
  addr?: Text
  /** False for tokens that imitate a known one. They get no logo. */
  verified?: boolean
}

/** Memoized, because lists render at every change of a balance. */
export const TokenLogo = memo(function TokenLogo({
  symbol,
  chainKey,
  size = 36,
  uri,
  addr,
  verified = true,
}: Props) {
  const chain = useChain(chainKey)
  const chainLogo = chain && (logoUrl(chain.key) ?? logoUrl(chain.native))
  // A chain's own coin, such as TRX on Tron, often has the logo of the chain.
  const hasBadge = chain && !(verified && chainLogo && chainLogo === logoUrl(symbol))
  return (
    <View style={{ width: size, height: size }}>
      <LogoImage candidates={verified ? logosOf(symbol, chainKey, addr, uri) : []} size={size}>
        <Fallback text={symbol || '?'} color={pickColor(symbol)} size={size} />
      </LogoImage>
      {hasBadge && (
        <View style={{ position: 'absolute', end: -2, bottom: -2 }}>
          <ChainLogo chainKey={chain.key} size={size * 0.45} border />
        </View>
      )}
    </View>
  )
})
