import type { TextStyle } from 'react-native'

/**
 * The heading faces have no Chinese letters. By this weight a browser takes the bold ones of its own
 * font for them; the page forbids it to thicken the faces themselves.
 */
export const faceWeight = (face: string): TextStyle['fontWeight'] =>
  /Bold$/.test(face) ? '700' : 'normal'
