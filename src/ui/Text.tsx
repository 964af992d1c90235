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
 * All texts of the app. Uses Figtree unless the style sets another font, and scales up to 1.3 times with
 * the system's font size. Nested texts inherit the style of their parent.
 */
export function Text({ style, children, ...props }: TextProps) {
  const nested = useContext(InsideText)
  const isLive = props.role === 'alert' || props.accessibilityLiveRegion || props['aria-live']
  const text = (
    <NativeText
      maxFontSizeMultiplier={1.3}
      {...(isLive && { accessibilityLiveRegion: 'polite' })}
      {...(props.adjustsFontSizeToFit && { ref: fitProps(props, style) })}
      {...props}
      style={[!nested && ofItself, style, textStart && mirroredAlign(style), faceOf(style, nested)]}
    >
      {isRTL() ? isolateStrings(children) : children}
    </NativeText>
  )
  if (!isLive && (nested || typeof children === 'string' || typeof children === 'number'))
    return text
  return (
    <InsideText value={true}>
      {text}
      {isLive && <Announce text={textOf(children)} />}
    </InsideText>
  )
}

type OneLineProps = TextProps & {
  /** The text shrinks to this scale before it is truncated. */
  fit?: number
}

/** A text that is truncated after one line. */
export const OneLine = ({ fit, ...props }: OneLineProps) => (
  <Text numberOfLines={1} adjustsFontSizeToFit={!!fit} minimumFontScale={fit} {...props} />
)

/** A heading, also for screen readers. */
export const Heading = (props: TextProps) => <Text role="heading" {...props} />

const textOf = (children: ReactNode) =>
  Children.toArray(children)
    .filter((part) => typeof part !== 'object')
    .join('')

// React Native processes registered styles only once.
const { ofItself } = StyleSheet.create({
  /** Without a colour, text would be white on phones in dark mode. */
  ofItself: { color: color.text, ...textStart },
})
const faces = StyleSheet.create(
  Object.fromEntries(Object.values(ff).map((face) => [face, fontStyle(face)])),
)

function fitProps(
  { numberOfLines: lines = 1, minimumFontScale }: TextProps,
  style: TextProps['style'],
) {
  const { fontSize = 14 } = StyleSheet.flatten(style) ?? {}
  return fitText({ fontSize, lines, smallest: minimumFontScale ?? 0.5 })
}

/** Swaps left and right in right-to-left layouts. Phones do this by themselves. */
function mirroredAlign(style: TextProps['style']): TextStyle | undefined {
  const { textAlign } = StyleSheet.flatten(style) ?? {}
  if (textAlign === 'right') return { textAlign: 'left' }
  return textAlign === 'left' ? { textAlign: 'right' } : undefined
}

/** Handles the strings of a sentence together, unless there is a nested text between them. */
function isolateStrings(children: ReactNode): ReactNode {
  const parts = Children.toArray(children)
  if (parts.every((part) => typeof part !== 'object')) return isolateLatin(parts.join(''))
  return parts.map((part) => (typeof part === 'string' ? isolateLatin(part) : part))
}

/** Each weight is a separate font. With `fontWeight`, the system would apply synthetic bold. */
function faceOf(style: TextProps['style'], nested: boolean): TextStyle | undefined {
  const { fontFamily, fontWeight } = StyleSheet.flatten(style) ?? {}
  if (nested && !fontFamily && !fontWeight) return undefined
  const weight = fontWeight === 'bold' ? 700 : Number(fontWeight) || 400
  const face = fontFamily ?? faceOfWeight(weight)
  return faces[face] ?? fontStyle(face)
}

function faceOfWeight(weight: number) {
  const { body, bodyMed, bodySemi, bold } = ff
  if (weight >= 800) return bold // For titles and large amounts.
  return weight >= 600 ? bodySemi : weight >= 500 ? bodyMed : body
}
