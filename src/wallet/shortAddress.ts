/** "0x1234…abcd"; a text up to the limit stays whole. */
export const shortAddress = (text: string, limit = 14): string =>
  text.length > limit ? `${text.slice(0, 6)}…${text.slice(-4)}` : text
