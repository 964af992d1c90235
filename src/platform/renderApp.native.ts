import { registerRootComponent } from 'expo'
import type { ComponentType } from 'react'

/** Registers the app at once, because phones can also start it in the background. */
export const renderApp = (App: ComponentType) => registerRootComponent(App)
