/*
 * Draws a round token picture and hands LogoImage a disc with up to three letters of the symbol as
 * its child.
 */
import { View } from 'react-native'
import { circle, LogoImage } from '../../../chains/logos/LogoImage'
import { Text } from '../../../ui/Text'
import { theme } from '../../../ui/theme'
import { cleanSym } from '../../kit/tokenTexts'

type Props = { uri?: string; symbol?: string; size: number }

/** A token's picture as the service names it, else the first letters of its symbol. */
export function TokLogo({ uri, symbol, size }: Props) {
  // Spreading the string splits it by code point, so `slice` cannot cut an emoji in half. The
  // letters scale with the disc: size 22 gives a font size of 7.04.
  return (
    <LogoImage candidates={[uri]} size={size}>
      <View
        style={[
          circle(size),
          { alignItems: 'center', justifyContent: 'center', backgroundColor: theme.color.surface2 },
        ]}
      >
        <Text style={{ fontSize: size * 0.32, fontWeight: '700', color: theme.color.muted }}>
          {[...cleanSym(symbol)].slice(0, 3).join('')}
        </Text>
      </View>
    </LogoImage>
  )
}
