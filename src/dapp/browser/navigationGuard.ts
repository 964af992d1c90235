import { cc } from '../../wallet/config/clientConfig'
import { originHostOf } from '../trustedHosts'

export type Verdict =
  | { kind: 'load' }
  /** Opens another app, if the user agrees. */
  | { kind: 'ask' }
  /** Opens the first address that an installed app supports. */
  | { kind: 'outside'; addresses: string[] }
  | { kind: 'browser'; url: string }

const X_HOST = /(^|\.)(x|twitter)\.com$/
const TELEGRAM_HOST = /(^|\.)(t\.me|telegram\.(me|dog))$/
const X_HANDLE = /(?:x|twitter)\.com\/(\w+)/i
const TELEGRAM_LINK = /^https?:\/\/(t\.me|telegram\.(me|dog))\//i

/** Decides where a link of a page opens. */
export function decideNavigation(url: string, isTopFrame: boolean, isEmbeddedAi: boolean): Verdict {
  if (!isTopFrame || !url) return { kind: 'load' }
  if (!/^https?:/i.test(url)) return { kind: 'ask' }
  return isEmbeddedAi ? decideAiLink(url) : { kind: 'load' }
}

/** Links of the embedded AI page open elsewhere, so that the page stays visible. */
function decideAiLink(url: string): Verdict {
  const host = originHostOf(url)
  if (!host || host === originHostOf(cc().urls.aiSite)) return { kind: 'load' }
  if (X_HOST.test(host)) {
    const handle = X_HANDLE.exec(url)?.[1]
    const app = handle ? [`twitter://user?screen_name=${handle}`] : []
    return { kind: 'outside', addresses: [...app, url] }
  }
  if (TELEGRAM_HOST.test(host)) {
    return { kind: 'outside', addresses: [url.replace(TELEGRAM_LINK, 'tg://resolve?domain='), url] }
  }
  return { kind: 'browser', url }
}
