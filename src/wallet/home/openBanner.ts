import type { HomeBanner } from '../../api/account'
import { navigationRef } from '../../navigation/navigationRef'
import { openUrl } from '../../platform/links'
import { bannerTarget } from './bannerLink'

/** Route names, and the tabs inside `Tabs`. */
function routeExists(route: string, nested?: unknown): boolean {
  const root = navigationRef.getRootState()
  if (!root?.routeNames.some((name) => name === route)) return false
  if (route !== 'Tabs' || nested === undefined) return true
  const tabs = root.routes.find(({ name }) => name === 'Tabs')?.state?.routeNames
  return !!tabs?.some((name) => name === nested)
}

export function openBanner(banner: HomeBanner) {
  const target = bannerTarget(banner)
  if (!target || !navigationRef.isReady()) return
  if (target.kind === 'dapp') return navigationRef.navigate('DAppBrowser', { url: target.url })
  if (target.kind === 'external') {
    openUrl(target.url).catch(() => {}) // nothing can open it
    return
  }
  const { route, params } = target
  if (!routeExists(route, params?.screen)) return
  // The service chooses the route. The check above guarantees that it exists.
  const open = navigationRef.navigate as (name: string, params?: object) => void
  open(route, params)
}
