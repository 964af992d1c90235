import { Platform, type TextProps } from 'react-native'

/**
 * Style of a one-line text that is truncated at its start, because its end is more important. Browsers
 * truncate the end of a line, so the line is right-to-left, but its letters are not.
 */
export const truncateStart: Pick<TextProps, 'ellipsizeMode' | 'numberOfLines' | 'style'> =
  Platform.OS === 'web'
    ? { numberOfLines: 1, style: { direction: 'rtl', textAlign: 'left' } as object }
    : { numberOfLines: 1, ellipsizeMode: 'head' }
