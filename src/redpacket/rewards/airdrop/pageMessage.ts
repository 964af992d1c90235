/*
 * Turns the text of a page message into a typed request for the app, or into null. The type
 * selects the kind of request, and destination accepts only routes that are listed here, first as
 * tabs and then as screens.
 */
import type { RouteName, TabParams } from '../../../navigation/routes'

/** Requests of the airdrop page to the app. */
export type PageMessage =
  | { kind: 'signIn' }
  | { kind: 'tab'; tab: keyof TabParams; params?: object }
  | { kind: 'screen'; name: RouteName; params?: object }
  /** Opens a page in the DApp browser. */
  | { kind: 'browser'; url: string }
  /** Opens a link outside of the app. */
  | { kind: 'system'; url: string }

const tabs: Record<string, keyof TabParams> = {
  Home: 'home',
  Trade: 'trade',
  Discover: 'discover',
  Assets: 'assets',
}

const screens = [
  'Invite',
  'Buy',
  'WalletManage',
  'Send',
  'Receive',
  'WalletConnect',
  'Approvals',
] as const

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * Broken JSON, null and arrays all become an empty object. Its missing type then leads to the
 * default case and so to null.
 */
function parse(text: string): Record<string, unknown> {
  try {
    const message = JSON.parse(text)
    return isRecord(message) ? message : {}
  } catch {
    return {}
  }
}

/** Parses a message. Returns null for requests that are unknown or not allowed. */
export function readPageMessage(text: string): PageMessage | null {
  const message = parse(text)
  const url = String(message.url ?? '')
  switch (message.type) {
    case 'login':
      return { kind: 'signIn' }
    case 'nav':
      return destination(String(message.route ?? ''), message.params)
    case 'open':
      return /^https?:\/\//i.test(url) ? { kind: 'browser', url } : null
    case 'openSystem':
      return url ? { kind: 'system', url } : null
    default:
      return null
  }
}

function destination(route: string, rawParams: unknown): PageMessage | null {
  // Parameters that aren't an object are dropped, but the request still counts: Send with 'text'
  // opens Send without any.
  const params = isRecord(rawParams) ? rawParams : undefined
  // A plain lookup of 'toString' would find the inherited function and pass for a tab, so only own
  // keys count.
  const tab = Object.hasOwn(tabs, route) ? tabs[route] : undefined
  if (tab) return { kind: 'tab', tab, params }
  const name = screens.find((screen) => screen === route)
  return name ? { kind: 'screen', name, params } : null
}
