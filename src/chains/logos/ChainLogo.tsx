/*
 * Draws a chain's logo as a disc, with letters on the chain's colour if no image loads. The
 * chain's data gives a list of possible URLs, and `LogoImage` works through it and shows the
 * fallback at its end. Importing this module also starts the timer that prefetches common logos.
 */
import { View } from 'react-native'
import { OneLine } from '../../ui/Text'
import { disc } from '../../ui/theme'
import { logoUrl, tokenLogoBySymbol } from '../logos'
import { useChain } from '../useChains'
import { LogoImage, RING } from './LogoImage'
import './prefetchLogos'

type FallbackProps = { text: string; color: string; size: number; border?: boolean }

/** Shows up to three letters instead of a missing logo. */
export function Fallback({ text, color, size, border }: FallbackProps) {
  // Spreading the text keeps characters outside the basic Unicode plane whole. Font scaling is off
  // because the disc has a fixed size. At size 22, 40% would be 8.8, so the minimum of 9 applies.
  return (
    <View style={[{ ...disc(size), backgroundColor: color }, border && RING]}>
      <OneLine
        allowFontScaling={false}
        style={{ color: '#fff', fontWeight: '700', fontSize: Math.max(9, size * 0.4) }}
      >
        {[...text].slice(0, 3).join('').toUpperCase()}
      </OneLine>
    </View>
  )
}

type Props = { chainKey: string; size?: number; border?: boolean }

export function ChainLogo({ chainKey, size = 22, border = false }: Props) {
  const chain = useChain(chainKey)
  // A key without a known chain still gets a disc, with its first character or a question mark.
  if (!chain) {
    return <Fallback text={chainKey?.[0] ?? '?'} color="#666" size={size} border={border} />
  }
  // Ordered by preference. `LogoImage` drops missing and repeated URLs, so they need no check
  // here.
  const candidates = [
    logoUrl(chain.key),
    logoUrl(chain.native),
    tokenLogoBySymbol(chain.native, chain.key),
    chain.logo,
  ]
  return (
    <LogoImage candidates={candidates} size={size} hasBorder={border}>
      <Fallback text={chain.short} color={chain.color} size={size} border={border} />
    </LogoImage>
  )
}
