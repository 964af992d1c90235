import type { TextProps } from 'react-native'

/** Look of a one-line text that is cut at its beginning, for what decides stands at its end. */
export type KeepEnd = Pick<TextProps, 'ellipsizeMode' | 'numberOfLines' | 'style'>
