import { registerRootComponent } from 'expo'
import type { ComponentType } from 'react'

/** A phone wants to know the app at once; it may load it without ever showing it. */
export const renderApp = (App: ComponentType) => registerRootComponent(App)
