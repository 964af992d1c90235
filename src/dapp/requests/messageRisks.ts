/**
 * On Solana, where somebody can try out keys until the address is shorter, on Tron, on Bitcoin, and wherever
 * addresses begin like "bc1". Exchanges pay out to there, too.
 */
const ELSEWHERE =
  /^([1-9A-HJ-NP-Za-km-z]{41,44}|(?=.*[A-Z])(?=.*[a-z])[13][1-9A-HJ-NP-Za-km-z]{25,33}|T[1-9A-HJ-NP-Za-km-z]{33}|[a-z]+1[02-9ac-hj-np-z]{38,})$/

/** Some contracts have addresses in whole words. Smaller numbers are none. */
export const isAccount = (word: string) =>
  /^0x(0{24})?[0-9a-f]{40}$/i.test(word) ? BigInt(word) > 2n ** 64n : ELSEWHERE.test(word)

const isHash = (leaf: unknown) => typeof leaf === 'string' && /^0x[0-9a-f]{64,}$/i.test(leaf)

/** A single word, such as the name of a network or a market, says nothing. Data may be written as text. */
const isSentence = (leaf: unknown) =>
  typeof leaf === 'string' &&
  /\p{L}{2}[,.:]?\s+\p{L}{2}|\p{Lo}{4}/u.test(leaf) &&
  !/[{}=]/.test(leaf)

const leavesOf = (value: unknown): unknown[] =>
  typeof value === 'object' && value !== null ? Object.values(value).flatMap(leavesOf) : [value]

/** What numbers of a sign-in are for. Others say how much of something, or whom. */
const HARMLESS =
  /^(nonce|salt|time|timestamp|date|issued|valid|expir(es|y|ation)|deadline|start|end|chain|version)$/

const hasOtherNumber = (value: unknown, name = ''): boolean =>
  typeof value === 'object' && value !== null
    ? Object.entries(value).some(([key, inner]) =>
        hasOtherNumber(inner, Array.isArray(value) ? name : key),
      )
    : /^-?\d[\d.,]*( \w+)?$/.test(String(value)) &&
      !name.split(/(?=[A-Z])|_/).some((word) => HARMLESS.test(word.toLowerCase()))

/** Whoever holds a key acts like an account. Only its name tells it from a nonce; breaks are written "\\n". */
const KEYS = /(?<=key([^\da-z]|\\n){1,9})[\w+/=:-]{32,}/gi

const keysIn = (message: unknown) => (JSON.stringify(message) ?? '').match(KEYS) ?? []

/** Everybody whom a message names beside its signer. */
export const accountsIn = (message: unknown, own: string): string[] => [
  ...new Set(
    leavesOf(message)
      // Some exchanges take a list of accounts as one text.
      .flatMap((leaf) => (typeof leaf === 'string' ? leaf.split(/[^0-9a-z]+/i) : []))
      .filter(isAccount)
      .concat(keysIn(message))
      .map((account) => account.replace(/^0x0{24}(?=.{40})/, '0x'))
      .filter((account) => account.toLowerCase() !== own.toLowerCase()),
  ),
]

export const NAMES_OTHERS = '签名后,其中写明的地址或密钥可能动用你的资产,或替你操作'
export const UNCLEAR = '无法看出签名后会发生什么'

/**
 * What a message of unknown form may hand over, as Chinese source texts: all that names somebody else, in
 * which no sentence says what it is for, or which has a number that a sign-in has no use for.
 */
export function messageRisks(message: unknown, own: string): string[] {
  if (accountsIn(message, own).length > 0) return [NAMES_OTHERS]
  const leaves = leavesOf(message)
  if (leaves.some(isSentence) && !hasOtherNumber(message)) return []
  return [leaves.some(isHash) ? '只有一串哈希,无法看出签名后会发生什么' : UNCLEAR]
}
