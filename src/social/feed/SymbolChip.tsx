import { Pressable, StyleSheet } from 'react-native'
import { pickColor } from '../../chains/catalogue'
import { Fallback } from '../../chains/logos/ChainLogo'
import { LogoImage } from '../../chains/logos/LogoImage'
import { tokenLogoUri } from '../../chains/logos/TokenLogo'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'
import { cleanSym } from '../kit/tokenTexts'

type Props = {
  symbol?: string
  chain?: string
  contract?: string
  onPress?: () => void
}

/** A token's logo and symbol. */
export function SymbolChip({ symbol, chain, contract, onPress }: Props) {
  const styles = useThemedStyles(makeStyles)
  const name = cleanSym(symbol)
  return (
    <Pressable
      role={onPress && 'link'}
      disabled={!onPress}
      hitSlop={6}
      onPress={onPress}
      style={styles.chip}
    >
      <LogoImage
        candidates={[tokenLogoUri(symbol ?? '', chain || undefined, contract || undefined)]}
        size={18}
      >
        <Fallback text={name} color={pickColor(name)} size={18} />
      </LogoImage>
      <Text numberOfLines={1} style={styles.symbol}>
        {name}
      </Text>
    </Pressable>
  )
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    chip: { flexDirection: 'row', alignItems: 'center', gap: 5, flexShrink: 1 },
    symbol: { flexShrink: 1, fontSize: 14, fontWeight: '700', color: color.text },
  })
