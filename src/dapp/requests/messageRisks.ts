/** Addresses on Solana, Bitcoin, Tron, and in Bech32. An exchange could pay out to any of them. */
const OTHER_ADDRESS =
  /^([1-9A-HJ-NP-Za-km-z]{41,44}|(?=.*[A-Z])(?=.*[a-z])[13][1-9A-HJ-NP-Za-km-z]{25,33}|T[1-9A-HJ-NP-Za-km-z]{33}|[a-z]+1[02-9ac-hj-np-z]{38,})$/

/**
 * Whether a word is an address. EVM addresses may be padded to 32 bytes, and small numbers don't
 * count.
 */
export const isAccount = (word: string) =>
  /^0x(0{24})?[0-9a-f]{40}$/i.test(word) ? BigInt(word) > 2n ** 64n : OTHER_ADDRESS.test(word)

const isHash = (value: unknown) => typeof value === 'string' && /^0x[0-9a-f]{64,}$/i.test(value)

/**
 * Whether a text contains a sentence. Single words, such as the name of a network, explain nothing,
 * and neither do encoded data.
 */
const isSentence = (value: unknown) =>
  typeof value === 'string' &&
  /\p{L}{2}[,.:]?\s+\p{L}{2}|\p{Lo}{4}/u.test(value) &&
  !/[{}=]/.test(value)

const valuesIn = (value: unknown): unknown[] =>
  typeof value === 'object' && value !== null ? Object.values(value).flatMap(valuesIn) : [value]

/** Words in the names of harmless numbers. Other numbers could be amounts or account IDs. */
const HARMLESS_NAME =
  /^(nonce|salt|time|timestamp|date|issued|valid|expir(es|y|ation)|deadline|start|end|chain|version)$/

const hasOtherNumber = (value: unknown, name = ''): boolean =>
  typeof value === 'object' && value !== null
    ? Object.entries(value).some(([key, inner]) =>
        hasOtherNumber(inner, Array.isArray(value) ? name : key),
      )
    : /^-?\d[\d.,]*( \w+)?$/.test(String(value)) &&
      !name.split(/(?=[A-Z])|_/).some((word) => HARMLESS_NAME.test(word.toLowerCase()))

/**
 * Public keys, which are as powerful as accounts. Only the word "key" before them tells them from a
 * nonce. Line breaks are encoded as "\\n".
 */
const KEYS = /(?<=key([^\da-z]|\\n){1,9})[\w+/=:-]{32,}/gi

const keysIn = (message: unknown) => (JSON.stringify(message) ?? '').match(KEYS) ?? []

/** Returns all accounts and keys in a message except the signer's own. */
export const accountsIn = (message: unknown, ownAddress: string): string[] => [
  ...new Set(
    valuesIn(message)
      // Some exchanges use a text with a list of accounts.
      .flatMap((value) => (typeof value === 'string' ? value.split(/[^0-9a-z]+/i) : []))
      .filter(isAccount)
      .concat(keysIn(message))
      .map((account) => account.replace(/^0x0{24}(?=.{40})/, '0x'))
      .filter((account) => account.toLowerCase() !== ownAddress.toLowerCase()),
  ),
]

export const NAMES_OTHERS = '签名后,其中写明的地址或密钥可能动用你的资产,或替你操作'
export const UNCLEAR = '无法看出签名后会发生什么'

/**
 * Returns the risks of an unknown message as Chinese source texts. It needs the tick if it names
 * other accounts, contains no sentence, or contains a number that a sign-in doesn't need.
 */
export function messageRisks(message: unknown, ownAddress: string): string[] {
  if (accountsIn(message, ownAddress).length > 0) return [NAMES_OTHERS]
  const values = valuesIn(message)
  if (values.some(isSentence) && !hasOtherNumber(message)) return []
  return [values.some(isHash) ? '只有一串哈希,无法看出签名后会发生什么' : UNCLEAR]
}
