import type { LiveDapp } from '../../api/live'
import { dappHost } from '../../dapp/catalogue'

export const LIVE_DAPP_MAX = 5
export const DAPP_NAME_MAX = 24

export const hasDapp = (dapps: readonly LiveDapp[], url: string) =>
  dapps.some((dapp) => dappHost(dapp.url) === dappHost(url))

/** Returns the DApp for a typed name and address, or null if the address is invalid. */
export function readDapp(typedName: string, typedUrl: string): LiveDapp | null {
  const text = typedUrl.trim()
  const url = /^https?:\/\//i.test(text) ? text : `https://${text}`
  if (!/^https:\/\/[^\s/]+\.[^\s/]\S*$/i.test(url) || !URL.canParse(url)) return null
  return { name: (typedName.trim() || dappHost(url)).slice(0, DAPP_NAME_MAX), url }
}
