import type { NavigationProp } from '@react-navigation/native'
import { type LinkKind, links } from './linkKinds'
import { scannedCode } from './productLinks'

/** Returns the recipient from a scanned payment URI. */
export function parseScanned(text?: string | null): string {
  const recipient = recipientIn(text)
  // QR codes contain these addresses in upper case, which takes less space.
  return /^BC1[0-9A-Z]+$/.test(recipient) ? recipient.toLowerCase() : recipient
}

function recipientIn(text?: string | null): string {
  const scanned = text?.trim() ?? ''
  if (/^cfx(?:test)?:/i.test(scanned)) return (scanned.split(/[?@]/)[0] ?? '').trim()
  const payment = scanned.match(/^[a-z]+:([^?@]+)/i)?.[1]
  if (!payment) return scanned
  // For a token payment, the path is the token's contract, and the query contains the recipient.
  if (/^[a-z]+:[^?/]+\/transfer\?/i.test(scanned)) {
    const payee = new URLSearchParams(scanned.slice(scanned.indexOf('?'))).get('address')
    if (payee) return payee.trim()
  }
  return payment.trim()
}

/** Opens the screen of a scanned product link. Returns false for any other text. */
export function routeSocialScan(
  text: string,
  navigation: Pick<NavigationProp<ReactNavigation.RootParamList>, 'navigate'>,
): boolean {
  for (const kind of ['group', 'user', 'live', 'campaign'] satisfies LinkKind[]) {
    const code = scannedCode(kind, text.trim())
    if (!code) continue
    links[kind].open(navigation, kind === 'campaign' ? code.toUpperCase() : code)
    return true
  }
  return false
}
