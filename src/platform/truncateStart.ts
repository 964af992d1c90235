import { Platform, type TextProps } from 'react-native'

/**
 * Look of a one-line text that is cut at its beginning, for what decides stands at its end. A browser cuts a
 * line where it ends, so the line runs the other way; its letters do not.
 */
export const truncateStart: Pick<TextProps, 'ellipsizeMode' | 'numberOfLines' | 'style'> =
  Platform.OS === 'web'
    ? { numberOfLines: 1, style: { direction: 'rtl', textAlign: 'left' } as object }
    : { numberOfLines: 1, ellipsizeMode: 'head' }
