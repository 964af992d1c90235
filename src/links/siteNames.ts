import { toASCII } from 'punycode/'

/** Other chains took the form over, with their own names. */
const SIGN_IN = 'wants you to sign in with your \\w+ account'

/** No host is longer, and a message full of foreign letters would take minutes. */
const MAX_LENGTH = 253

/**
 * The form in which hosts are compared and shown. The port stays. Other alphabets read as in browsers,
 * `xn--…`, for some of their letters look like ours; phones leave them as they are.
 */
export function normHost(text: unknown): string {
  const host = String(text ?? '')
    .normalize('NFKC')
    .trim()
    .toLowerCase()
    .replace(/^[^/@]*@/, '')
    .replace(/\/[\s\S]*$/, '')
    .replace(/\.$/, '')
    .replace(/^www\./, '')
  return toASCII(host.slice(0, MAX_LENGTH))
}

/** The site that a sign-in message names in its first line. */
export function siweDomain(message: string): string | null {
  const [firstLine = ''] = message.split(/\r?\n/, 1)
  const site = new RegExp(`^(?:[a-z][a-z0-9+.-]*://)?(\\S+) ${SIGN_IN}`, 'i').exec(firstLine)?.[1]
  return site ? normHost(site) : null
}

/** The account that a sign-in message names in its second line. */
export const siweAccount = (message: string): string | undefined =>
  new RegExp(`${SIGN_IN}:?\\s*(0x[0-9a-f]{40})\\b`, 'i').exec(message)?.[1]

export const isSignIn = (message: string) => new RegExp(SIGN_IN, 'i').test(message)
