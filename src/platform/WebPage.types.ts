import type { ComponentType } from 'react'

/** A page of somebody else, shown as it is. Nothing passes between it and the app. */
export type WebPageType = ComponentType<{ url: string; title: string }>
