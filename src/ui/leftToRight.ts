/**
 * For what keeps its order in every language. It stands outside the style sheets, which warn of it in
 * browsers.
 */
export const leftToRight = { direction: 'ltr' } as const
