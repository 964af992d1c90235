import { createNavigationContainerRef } from '@react-navigation/native'
import type { RouteParams } from './routes'

/** Opens screens from outside a screen. Ask `isReady()` first. */
export const navigationRef = createNavigationContainerRef<ReactNavigation.RootParamList>()

/** A screen with its own parameters. */
export type Target = {
  [name in keyof RouteParams]: { route: name; params?: RouteParams[name] }
}[keyof RouteParams]

export function openTarget({ route, params }: Target) {
  // The navigator's type takes one route at a time.
  const open = navigationRef.navigate as (name: string, params?: object) => void
  if (navigationRef.isReady()) open(route, params)
}
