import type { ComponentType } from 'react'

/** Shows a third-party page without any communication between it and the app. */
export type WebPageType = ComponentType<{ url: string; title: string }>
