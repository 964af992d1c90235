/** Other chains took the form over, with their own names. */
const SIGN_IN = 'wants you to sign in with your \\w+ account'

/** Phones leave the letters of other alphabets as they are, and some look like ours. */
const FOREIGN = /[^\x20-\x7e]/gu

/** The form in which hosts are compared and shown. The port stays. */
export function normHost(text: unknown): string {
  return String(text ?? '')
    .trim()
    .toLowerCase()
    .replace(/^[^/@]*@/, '')
    .replace(/\/[\s\S]*$/, '')
    .replace(/\.$/, '')
    .replace(/^www\./, '')
    .replace(FOREIGN, (letter) => `%${letter.codePointAt(0)?.toString(16)}`)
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
