/*
 * Tells a trade as a sentence in which the token's name can be tapped. `describeTrade` turns the
 * trade into segments, and `Narration` styles them by kind or, for a token with `onToken` set,
 * hands them to `TokenLink`. The logo is looked up before that, so the link just draws what it is
 * given.
 */
import { StyleSheet, View } from 'react-native'
import { pickColor } from '../../chains/catalogue'
import { Fallback } from '../../chains/logos/ChainLogo'
import { LogoImage } from '../../chains/logos/LogoImage'
import { tokenLogoUri } from '../../chains/logos/TokenLogo'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'
import { contractIn } from './contractIn'
import { describeTrade, type SharedTrade } from './describeTrade'
import type { NarrationSegment } from './narration'

type Props = {
  /**
   * The three extra fields are read here only to find the logo, and each may be missing.
   */
  trade: SharedTrade & { chain?: string; contract?: string; tokenKey?: string }
  /** Font size. */
  size?: number
  /** Called when the token's name is tapped. */
  onToken?: () => void
}

/** Describes a trade in a sentence. */
export function Narration({ trade, size = 14, onToken }: Props) {
  const { chain, contract, tokenKey } = trade
  // A given `contract` wins. `||` instead of `??` lets an empty string count as missing too, so
  // that `contractIn` gets its turn with `tokenKey`.
  const address = contract || contractIn(tokenKey)
  // `useT()` stands in the argument of `describeTrade`, outside the `map` callback. It therefore
  // runs exactly once per render, whatever the number of segments, as hooks require.
  return (
    <Text style={{ fontSize: size, lineHeight: size * 1.5, color: theme.color.text }}>
      {describeTrade(trade, useT()).map((segment, index) =>
        segment.token && onToken ? (
          <TokenLink
            key={index}
            segment={segment}
            logo={tokenLogoUri(segment.sym, chain, address)}
            side={size + 1}
            onPress={onToken}
          />
        ) : (
          <Text key={index} style={segment.kind && styles[segment.kind]}>
            {segment.text}
          </Text>
        ),
      )}
    </Text>
  )
}

/**
 * Without a `logo` the link is only the underlined name. `side` is the edge of the logo's square,
 * one point above the font size: 15 for 14.
 */
type LinkProps = { segment: NarrationSegment; logo?: string; side: number; onPress: () => void }

function TokenLink({ segment: { text }, logo, side, onPress }: LinkProps) {
  return (
    <>
      {logo && (
        // Only an empty box is aligned with the text.
        <View style={{ width: side, height: side, marginEnd: 4, transform: [{ translateY: 2 }] }}>
          <View style={StyleSheet.absoluteFill}>
            <LogoImage candidates={[logo]} size={side}>
              <Fallback text={text} color={pickColor(text)} size={side} />
            </LogoImage>
          </View>
        </View>
      )}
      <Text role="link" suppressHighlighting onPress={onPress} style={styles.link}>
        {text}
      </Text>
    </>
  )
}

/**
 * Read once, when the module loads. The components above may use `styles` all the same, because
 * they run only after that. `hl`, `up` and `down` have to match the kinds of the segments, which
 * are looked up by name.
 */
const { ff, color } = theme
const styles = StyleSheet.create({
  hl: { fontFamily: ff.bodySemi, color: color.text },
  up: { fontFamily: ff.bodySemi, color: color.greenInk },
  down: { fontFamily: ff.bodySemi, color: color.redInk },
  link: { fontFamily: ff.bold, color: color.blueInk, textDecorationLine: 'underline' },
})
