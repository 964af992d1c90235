/*
 * Renders finished narration segments as one flowing text and styles each by its `kind`. A token
 * segment becomes a `TokenLink` if `onToken` is given, and otherwise plain text like its
 * neighbours. `Narration` doesn't read the details of the token itself but passes them on to the
 * link, which finds the logo with them.
 */
import { StyleSheet, View } from 'react-native'
import { pickColor } from '../../chains/catalogue'
import { Fallback } from '../../chains/logos/ChainLogo'
import { LogoImage } from '../../chains/logos/LogoImage'
import { tokenLogoUri } from '../../chains/logos/TokenLogo'
import { Text } from '../../ui/Text'
import { theme, useTheme } from '../../ui/theme'
import type { NarrationSegment } from './narration'

type Props = {
  segments: readonly NarrationSegment[]
  /** Font size. */
  size?: number
  /** Makes the token's name a link. */
  onToken?: () => void
  /**
   * This and the next two serve only to find the logo. Without `onToken` they have no effect,
   * since no `TokenLink` is drawn.
   */
  tokenChainKey?: string
  tokenAddr?: string
  tokenUri?: string
}

/** The sentence that `narrateTrade` tells. */
export function Narration({ segments, size = 14, onToken, ...token }: Props) {
  const { color } = useTheme()
  // The keys have to match the values of `kind`, which selects the style. A segment without a kind
  // inherits from the surrounding `Text`. The object is built in the component because its colours
  // come from the `useTheme` hook.
  const styles = {
    hl: { fontFamily: theme.ff.bodySemi, color: color.text },
    up: { fontFamily: theme.ff.bodySemi, color: color.greenInk },
    down: { fontFamily: theme.ff.bodySemi, color: color.redInk },
  }
  return (
    <Text style={{ fontSize: size, lineHeight: size * 1.5, color: color.text }}>
      {segments.map((segment, index) =>
        segment.token && onToken ? (
          <TokenLink key={index} segment={segment} size={size} onPress={onToken} {...token} />
        ) : (
          <Text key={index} style={segment.kind && styles[segment.kind]}>
            {segment.text}
          </Text>
        ),
      )}
    </Text>
  )
}

type LinkProps = Pick<Props, 'tokenChainKey' | 'tokenAddr' | 'tokenUri'> & {
  segment: NarrationSegment
  size: number
  onPress: () => void
}

/**
 * Returns a fragment, so the logo and the name become direct parts of the sentence and flow with
 * its words.
 */
function TokenLink({ segment, size, onPress, tokenChainKey, tokenAddr, tokenUri }: LinkProps) {
  const { color } = useTheme()
  // One point more than the font, so 15 beside the default size of 14.
  const side = size + 1
  // If this gives nothing, the name stands without a box. Otherwise it is the only candidate for
  // `LogoImage`, which gets a `Fallback` made from the segment's text as its child.
  const logo = tokenLogoUri(segment.sym, tokenChainKey, tokenAddr, tokenUri)
  return (
    <>
      {logo && (
        // Only a box without content of its own stands on the line of the text.
        <View style={{ width: side, height: side, marginEnd: 4, transform: [{ translateY: 2 }] }}>
          <View style={StyleSheet.absoluteFill}>
            <LogoImage candidates={[logo]} size={side}>
              <Fallback text={segment.text} color={pickColor(segment.text)} size={side} />
            </LogoImage>
          </View>
        </View>
      )}
      <Text
        role="link"
        suppressHighlighting
        onPress={onPress}
        style={{
          fontFamily: theme.ff.bold,
          color: color.blueInk,
          textDecorationLine: 'underline',
        }}
      >
        {segment.text}
      </Text>
    </>
  )
}
