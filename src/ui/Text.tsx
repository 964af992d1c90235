import { createContext, useContext } from 'react'
import { Text as NativeText, StyleSheet, type TextProps, type TextStyle } from 'react-native'
import { faceWeight } from '../platform/faceWeight'
import { textStart } from '../platform/layoutDirection'
import { theme } from './theme'

const InsideText = createContext(false)

/**
 * Every text of the app: Figtree unless its style names another face, growing at most 1.3 times.
 * A text inside a text looks like the one around it, apart from what its own style says.
 */
export function Text({ style, ...props }: TextProps) {
  const nested = useContext(InsideText)
  const text = (
    <NativeText
      maxFontSizeMultiplier={1.3}
      {...props}
      style={[!nested && textStart, style, faceOf(style, nested)]}
    />
  )
  const { children } = props
  if (nested || typeof children === 'string' || typeof children === 'number') return text
  return <InsideText value={true}>{text}</InsideText>
}

/** Each weight is a face of its own; asked for by number, a thinner face would be smeared. */
function faceOf(style: TextProps['style'], nested: boolean): TextStyle | undefined {
  const { fontFamily, fontWeight } = StyleSheet.flatten(style) ?? {}
  if (nested && !fontFamily && !fontWeight) return undefined
  const { body, bodyMed, bodySemi } = theme.ff
  const weight = fontWeight === 'bold' ? 700 : Number(fontWeight) || 400
  const face = fontFamily ?? (weight >= 600 ? bodySemi : weight >= 500 ? bodyMed : body)
  return { fontFamily: face, fontWeight: faceWeight(face) }
}
