import type { ComponentType, Ref } from 'react'

export type ServicePageHandle = {
  /** Goes back one page, if possible. */
  goBack(): void
}

/** Shows a web page of the service. Messages of the app never reach pages of other origins. */
export type ServicePageType = ComponentType<{
  ref?: Ref<ServicePageHandle>
  url: string
  /** Global variables that are set before the page's first script runs. */
  globals: Readonly<Record<string, string>>
  /** Called before every navigation. Returns whether the view may load the URL. */
  allows(url: string): boolean
  /** Called with messages of the page. */
  onMessage(text: string): void
  onShown(): void
  onFailed(): void
}>
