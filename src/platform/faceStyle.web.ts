import type { TextStyle } from 'react-native'

/**
 * Our faces have Latin letters only. Without a second name a browser writes all others in its serif
 * font; by the weight it takes their bold ones, while the page forbids it to thicken our own faces.
 */
export const faceStyle = (face: string): TextStyle => ({
  fontFamily: `${face}, system-ui, sans-serif`,
  fontWeight: /Bold$/.test(face) ? '700' : 'normal',
})
