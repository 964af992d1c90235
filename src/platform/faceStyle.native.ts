import type { TextStyle } from 'react-native'

/** A phone would thicken the face itself: each of ours already has its weight. */
export const faceStyle = (face: string): TextStyle => ({ fontFamily: face, fontWeight: 'normal' })
