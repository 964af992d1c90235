import { toASCII } from 'punycode/'

/** The sentence of EIP-4361, which other chains use with their own names. */
const SIGN_IN = 'wants you to sign in with your \\w+ account'

/** The maximum length of a host name. Converting longer texts could take minutes. */
const MAX_LENGTH = 253

/**
 * Normalises a host, including its port, to compare and display it. Converts other alphabets to Punycode
 * (`xn--…`), because some of their letters look like Latin ones. URLs on phones are not converted.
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

/** Returns the domain in the first line of a sign-in message. */
export function siweDomain(message: string): string | null {
  const [firstLine = ''] = message.split(/\r?\n/, 1)
  const site = new RegExp(`^(?:[a-z][a-z0-9+.-]*://)?(\\S+) ${SIGN_IN}`, 'i').exec(firstLine)?.[1]
  return site ? normHost(site) : null
}

/** Returns the address in the second line of a sign-in message. */
export const siweAccount = (message: string): string | undefined =>
  new RegExp(`${SIGN_IN}:?\\s*(0x[0-9a-f]{40})\\b`, 'i').exec(message)?.[1]

export const isSignIn = (message: string) => new RegExp(SIGN_IN, 'i').test(message)
