import { Children, createContext, type ReactNode, useContext } from 'react'
import { Text as NativeText, StyleSheet, type TextProps, type TextStyle } from 'react-native'
import { Announce } from '../platform/Announce'
import { fitText } from '../platform/fitText'
import { fontStyle } from '../platform/fontStyle'
import { isRTL, textStart } from '../platform/layoutDirection'
import { isolateLatin } from './bidiText'
import { color, ff } from './theme'

const InsideText = createContext(false)

/**
 * Every text of the app: Figtree unless its style names another face, growing at most 1.3 times.
 * A text inside a text looks like the one around it, apart from what its own style says.
 */
export function Text({ style, children, ...props }: TextProps) {
  const nested = useContext(InsideText)
  const isLive = props.role === 'alert' || props.accessibilityLiveRegion || props['aria-live']
  const text = (
    <NativeText
      maxFontSizeMultiplier={1.3}
      {...(isLive && { accessibilityLiveRegion: 'polite' })}
      {...(props.adjustsFontSizeToFit && { ref: fitting(props, style) })}
      {...props}
      style={[!nested && ofItself, style, textStart && turnedAlign(style), faceOf(style, nested)]}
    >
      {isRTL() ? inDirection(children) : children}
    </NativeText>
  )
  if (!isLive && (nested || typeof children === 'string' || typeof children === 'number'))
    return text
  return (
    <InsideText value={true}>
      {text}
      {isLive && <Announce text={wordsOf(children)} />}
    </InsideText>
  )
}

type OneLineProps = TextProps & {
  /** To this share of their size the letters shrink before anything is cut. */
  fit?: number
}

/** A text that is cut where its line ends. */
export const OneLine = ({ fit, ...props }: OneLineProps) => (
  <Text numberOfLines={1} adjustsFontSizeToFit={!!fit} minimumFontScale={fit} {...props} />
)

/** Names what stands below it, also to whoever has the screen read aloud. */
export const Heading = (props: TextProps) => <Text role="heading" {...props} />

const wordsOf = (children: ReactNode) =>
  Children.toArray(children)
    .filter((piece) => typeof piece !== 'object')
    .join('')

// Registered styles are worked out once, not for every text.
const { ofItself } = StyleSheet.create({
  /** A phone in dark mode would write a text without a colour in white. */
  ofItself: { color: color.text, ...textStart },
})
const faces = StyleSheet.create(
  Object.fromEntries(Object.values(ff).map((face) => [face, fontStyle(face)])),
)

function fitting(
  { numberOfLines: lines = 1, minimumFontScale }: TextProps,
  style: TextProps['style'],
) {
  const { fontSize = 14 } = StyleSheet.flatten(style) ?? {}
  return fitText({ fontSize, lines, smallest: minimumFontScale ?? 0.5 })
}

/** Phones swap left and right in a layout from right to left; browsers leave it to us. */
function turnedAlign(style: TextProps['style']): TextStyle | undefined {
  const { textAlign } = StyleSheet.flatten(style) ?? {}
  if (textAlign === 'right') return { textAlign: 'left' }
  return textAlign === 'left' ? { textAlign: 'right' } : undefined
}

/** The pieces of one sentence are looked at together, unless a text of its own stands among them. */
function inDirection(children: ReactNode): ReactNode {
  const pieces = Children.toArray(children)
  if (pieces.every((piece) => typeof piece !== 'object')) return isolateLatin(pieces.join(''))
  return pieces.map((piece) => (typeof piece === 'string' ? isolateLatin(piece) : piece))
}

/** Each weight is a face of its own; asked for by number, a thinner face would be smeared. */
function faceOf(style: TextProps['style'], nested: boolean): TextStyle | undefined {
  const { fontFamily, fontWeight } = StyleSheet.flatten(style) ?? {}
  if (nested && !fontFamily && !fontWeight) return undefined
  const weight = fontWeight === 'bold' ? 700 : Number(fontWeight) || 400
  const face = fontFamily ?? faceOfWeight(weight)
  return faces[face] ?? fontStyle(face)
}

function faceOfWeight(weight: number) {
  const { body, bodyMed, bodySemi, bold } = ff
  if (weight >= 800) return bold // titles and big sums
  return weight >= 600 ? bodySemi : weight >= 500 ? bodyMed : body
}
