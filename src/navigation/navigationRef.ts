import { createNavigationContainerRef } from '@react-navigation/native'
import type { RouteParams } from './routes'

/** Opens screens from code outside of components. Check `isReady()` first. */
export const navigationRef = createNavigationContainerRef<ReactNavigation.RootParamList>()

/** A screen and its parameters. */
export type Target = {
  [name in keyof RouteParams]: { route: name; params?: RouteParams[name] }
}[keyof RouteParams]

export function openTarget({ route, params }: Target) {
  // The type of `navigate` doesn't accept a union of routes.
  const open = navigationRef.navigate as (name: string, params?: object) => void
  if (navigationRef.isReady()) open(route, params)
}
