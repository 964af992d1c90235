import type { ComponentType, Ref } from 'react'

export type ServicePageHandle = {
  /** One page back, if there is one. */
  goBack(): void
}

/** A web page of the service itself. What the app tells it reaches no page of another origin. */
export type ServicePageType = ComponentType<{
  ref?: Ref<ServicePageHandle>
  url: string
  /** Global values that the page finds when its first script runs. */
  globals: Readonly<Record<string, string>>
  /** Whether the view may load an address; asked before every navigation. */
  allows(url: string): boolean
  /** A text that the page posted. */
  onMessage(text: string): void
  onShown(): void
  onFailed(): void
}>
