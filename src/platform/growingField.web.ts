import type { TextStyle } from 'react-native'

/** Lets a field of several lines begin with one and grow with its text. */
export const growingField = { fieldSizing: 'content' } as TextStyle
