/** Shortens the middle of a text, unless it is already short. */
export const bothEnds = (text: string, head: number, tail: number, limit = head + tail + 2) =>
  text.length > limit ? `${text.slice(0, head)}…${text.slice(-tail)}` : text

/** "0x1234…abcd". Texts up to the limit stay unchanged. */
export const shortAddress = (text: string, limit = 14): string => bothEnds(text, 6, 4, limit)

/** "0x123456…abcdef": enough to recognise an address. */
export const recognizableAddress = (address: string): string => bothEnds(address, 8, 6)

/** "0x12345678…abcdef": enough to compare two addresses. */
export const comparableAddress = (address: string): string => bothEnds(address, 10, 6)
