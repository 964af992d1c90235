/*
 * Draws a small pressable chip with a token's logo beside its cleaned symbol. The logo lookup gets
 * the symbol as it was passed in, while the cleaned name supplies the visible text, the fallback
 * logo's text and its colour. Without onPress the chip is disabled and has no link role.
 */
import { Pressable, StyleSheet } from 'react-native'
import { pickColor } from '../../chains/catalogue'
import { Fallback } from '../../chains/logos/ChainLogo'
import { LogoImage } from '../../chains/logos/LogoImage'
import { tokenLogoUri } from '../../chains/logos/TokenLogo'
import { OneLine } from '../../ui/Text'
import { color, inRow } from '../../ui/theme'
import { contractIn } from '../kit/contractIn'
import { cleanSym } from '../kit/tokenTexts'

type Props = {
  symbol?: string
  chain?: string
  contract?: string
  tokenKey?: string
  onPress?: () => void
}

/** A token's logo and symbol. */
export function SymbolChip({ symbol, chain, contract, tokenKey, onPress }: Props) {
  const name = cleanSym(symbol)
  // An empty contract also falls through to the token key, because `||` is used rather than `??`.
  const address = contract || contractIn(tokenKey)
  return (
    <Pressable
      role={onPress && 'link'}
      disabled={!onPress}
      hitSlop={6}
      onPress={onPress}
      style={styles.chip}
    >
      <LogoImage candidates={[tokenLogoUri(symbol, chain, address)]} size={18}>
        <Fallback text={name} color={pickColor(name)} size={18} />
      </LogoImage>
      <OneLine style={styles.symbol}>{name}</OneLine>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  chip: { ...inRow, gap: 5, flexShrink: 1 },
  symbol: { flexShrink: 1, fontSize: 14, fontWeight: '700', color: color.text },
})
