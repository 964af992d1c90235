import { Platform, type TextStyle } from 'react-native'

const isWeb = Platform.OS === 'web'

/**
 * Our faces have Latin letters only. Without a second name a browser writes all others in its serif font; by
 * the weight it takes their bold ones, while the page forbids it to thicken our own faces. A phone would do
 * that, and each of ours already has its weight.
 */
export const fontStyle = (face: string): TextStyle => ({
  fontFamily: isWeb ? `${face}, system-ui, sans-serif` : face,
  fontWeight: isWeb && /Bold$/.test(face) ? '700' : 'normal',
})
