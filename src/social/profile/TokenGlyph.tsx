/*
 * Shows a token by its logo and hands `LogoImage` a lettered disc as the child to fall back on.
 * Both come from the same cleaned symbol.
 */
import { View } from 'react-native'
import { LogoImage } from '../../chains/logos/LogoImage'
import { tokenLogoUri } from '../../chains/logos/TokenLogo'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'
import { cleanSym } from '../kit/tokenTexts'

type Props = { symbol?: string; size?: number }

/** A token's logo, else its first letter on a disc. */
export function TokenGlyph({ symbol, size = 34 }: Props) {
  const name = cleanSym(symbol)
  // Destructuring takes the first whole character, even one made of two UTF-16 units, and an empty
  // name gives an empty disc.
  const [letter = ''] = name
  // Everything scales with `size`: at 34 the radius is 17 and the letter about 14 points.
  return (
    <LogoImage candidates={[tokenLogoUri(name)]} size={size}>
      <View
        style={{
          width: size,
          height: size,
          borderRadius: size / 2,
          alignItems: 'center',
          justifyContent: 'center',
          backgroundColor: theme.color.surface2,
        }}
      >
        <Text style={{ fontSize: size * 0.42, fontWeight: '700', color: theme.color.muted }}>
          {letter.toUpperCase()}
        </Text>
      </View>
    </LogoImage>
  )
}
