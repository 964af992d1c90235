import { registerRootComponent } from 'expo'
import type { ComponentType } from 'react'

/** The page shows the sign of the app until there is a first screen that stays. */
export function renderApp(App: ComponentType, startUp: () => Promise<unknown>) {
  void startUp().finally(() => registerRootComponent(App))
}
