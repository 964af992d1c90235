import {
  api,
  apiAt,
  IM_BASE,
  LIVE_BASE,
  RADAR_BASE,
  RP_BASE,
  SOCIAL_BASE,
  swapApi,
} from './transport'

type Send = <T>(
  method: string,
  path: string,
  body?: unknown,
  timeoutMs?: number,
) => Promise<T | null>

/** Creates the request functions of a service, whose paths have a common prefix. */
function service(send: Send, root: string) {
  const requests =
    (method: string) =>
    async <T extends object = Done>(path: string, body?: unknown, timeoutMs?: number): Promise<T> =>
      (await send<T>(method, root + path, body, timeoutMs)) ?? ({} as T)

  return {
    get: <T extends object = Done>(path: string, body?: unknown, timeoutMs?: number) =>
      requireContent(send<T>('GET', root + path, body, timeoutMs)),
    post: requests('POST'),
    put: requests('PUT'),
    patch: requests('PATCH'),
    delete: requests('DELETE'),
  }
}

const at =
  (base: string): Send =>
  (method, path, body, timeoutMs) =>
    apiAt(base, method, path, body, timeoutMs)

export const consumer = service(api, '/v1/consumer')
export const social = service(at(SOCIAL_BASE), '/v1/social')
export const radar = service(at(RADAR_BASE), '/v1/radar')
export const im = service(at(IM_BASE), '/v1/im')
export const rp = service(at(RP_BASE), '/v1/rp')
export const live = service(at(LIVE_BASE), '/v1/live')
export const swapAggregator = service(swapApi, '')

/**
 * Fails if the response is empty, cut off or the HTML of a captive portal. Otherwise the caller would
 * take it for "no balances" or "signed out".
 */
export async function requireContent<T>(response: Promise<T | null>): Promise<T> {
  const content = await response
  if (content === null) throw new Error('request failed')
  return content
}

/** A response whose content the caller ignores. */
export type Done = Record<string, unknown>

export const enc = encodeURIComponent

/** Returns a query string such as "?box=tx&limit=30", without missing and empty values. */
export function query(values: Record<string, string | number | null | undefined>): string {
  const parts = Object.entries(values)
    .filter(([, value]) => value != null && value !== '')
    .map(([key, value]) => `${key}=${enc(String(value))}`)
  return parts.length ? `?${parts.join('&')}` : ''
}
