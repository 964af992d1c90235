const SIGN_IN = 'wants you to sign in with your Ethereum account'

/** The form in which hosts are compared. The port stays. */
export function normHost(text: unknown): string {
  return String(text ?? '')
    .trim()
    .toLowerCase()
    .replace(/^[^/@]*@/, '')
    .replace(/\/[\s\S]*$/, '')
    .replace(/\.$/, '')
    .replace(/^www\./, '')
}

/** The site that a sign-in message names in its first line. */
export function siweDomain(message: string): string | null {
  const [firstLine = ''] = message.split(/\r?\n/, 1)
  const site = new RegExp(`^(?:[a-z][a-z0-9+.-]*://)?(\\S+) ${SIGN_IN}`, 'i').exec(firstLine)?.[1]
  return site ? normHost(site) : null
}

export const isSignIn = (message: string) =>
  siweDomain(message) !== null || message.toLowerCase().includes(SIGN_IN.toLowerCase())
