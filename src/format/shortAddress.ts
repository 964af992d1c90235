/** "0x1234…abcd"; a text up to the limit stays whole. */
export const shortAddress = (text: string, limit = 14): string =>
  text.length > limit ? `${text.slice(0, 6)}…${text.slice(-4)}` : text

/** "0x123456…abcdef": enough to recognise an address by. */
export const recognizableAddress = (address: string): string =>
  address.length > 16 ? `${address.slice(0, 8)}…${address.slice(-6)}` : address
