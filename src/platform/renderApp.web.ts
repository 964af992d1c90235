import { registerRootComponent } from 'expo'
import type { ComponentType } from 'react'

/** Renders the app when its first screen is ready. Until then, the page shows the logo. */
export function renderApp(App: ComponentType, startUp: () => Promise<unknown>) {
  void startUp().finally(() => registerRootComponent(App))
}
