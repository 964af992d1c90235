import type { NavigationProp } from '@react-navigation/native'
import { extractHongbaoCode, linkHost } from './findLinks'

const own = `^(?:https?://(?:www\\.)?${linkHost}|zelvian://)/?`
const groupLink = new RegExp(`${own}g/([a-z0-9]{4,16})(?:[/?#]|$)`, 'i')
const profileLink = new RegExp(`${own}u/(\\w{3,32})(?:[/?#]|$)`, 'i')
const liveLink = new RegExp(`${own}live/([a-z0-9]{6,12})(?:[/?#]|$)`, 'i')
const campaignLink = new RegExp(`${own}hongbao`, 'i')

/** The recipient inside a scanned payment text. */
export function parseScanned(text?: string | null): string {
  const recipient = recipientIn(text)
  // In capitals such an address makes a smaller code; everywhere else it is written small.
  return /^BC1[0-9A-Z]+$/.test(recipient) ? recipient.toLowerCase() : recipient
}

function recipientIn(text?: string | null): string {
  const scanned = text?.trim() ?? ''
  if (/^cfx(?:test)?:/i.test(scanned)) return (scanned.split(/[?@]/)[0] ?? '').trim()
  const payment = scanned.match(/^[a-z]+:([^?@]+)/i)?.[1]
  if (!payment) return scanned
  // In a request for tokens the address names the token's contract; who is paid stands in the query.
  if (/^[a-z]+:[^?/]+\/transfer\?/i.test(scanned)) {
    const payee = new URLSearchParams(scanned.slice(scanned.indexOf('?'))).get('address')
    if (payee) return payee.trim()
  }
  return payment.trim()
}

/** Opens the screen of a scanned product link. False when the text is none. */
export function routeSocialScan(
  text: string,
  navigation: Pick<NavigationProp<ReactNavigation.RootParamList>, 'navigate'>,
): boolean {
  const scanned = text.trim()
  const group = scanned.match(groupLink)?.[1]
  const handle = scanned.match(profileLink)?.[1]
  const room = scanned.match(liveLink)?.[1]
  const campaign = campaignLink.test(scanned) ? extractHongbaoCode(scanned) : null

  if (group) navigation.navigate('GroupDiscover', { code: group.toUpperCase() })
  else if (handle) navigation.navigate('Profile', { handle: handle.toLowerCase() })
  else if (room) navigation.navigate('LiveRoom', { code: room.toUpperCase() })
  else if (campaign) navigation.navigate('ClaimHongbao', { code: campaign.toUpperCase() })
  else return false
  return true
}

export function looksLikeAddress(text: string): boolean {
  const trimmed = text.trim()
  return /^[A-Za-z0-9:_.-]{20,120}$/.test(trimmed) && !/^http/i.test(trimmed)
}
