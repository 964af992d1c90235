/** Both ends of a text; one that would not get shorter stays whole. */
export const bothEnds = (text: string, head: number, tail: number, limit = head + tail + 2) =>
  text.length > limit ? `${text.slice(0, head)}…${text.slice(-tail)}` : text

/** "0x1234…abcd"; a text up to the limit stays whole. */
export const shortAddress = (text: string, limit = 14): string => bothEnds(text, 6, 4, limit)

/** "0x123456…abcdef": enough to recognise an address by. */
export const recognizableAddress = (address: string): string => bothEnds(address, 8, 6)

/** "0x12345678…abcdef": enough to compare it with that of another wallet. */
export const comparableAddress = (address: string): string => bothEnds(address, 10, 6)
