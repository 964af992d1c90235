/**
 * For content that is left-to-right in every language. Not in a style sheet, because
 * `StyleSheet.create` warns about it in browsers.
 */
export const leftToRight = { direction: 'ltr' } as const
