import type { Ref } from 'react'

export type DappViewHandle = {
  /** Runs a script in the page. */
  inject(script: string): void
  reload(): void
  goBack(): void
}

export type DappViewProps = {
  ref?: Ref<DappViewHandle>
  url: string
  /** Runs in every page of the view, before the page's own scripts. */
  firstScript: string
  userAgentSuffix: string
  /** Whether the view may load an address; asked before every navigation. */
  allows(url: string, isTopFrame: boolean): boolean
  /** A text that a page posted, or a frame inside of it. */
  onMessage(text: string): void
  onNavigate(url: string, canGoBack: boolean): void
  /** The page wants a window of its own for an address. */
  onNewWindow(url: string): void
  /** The system ended the page. A new view has to take its place. */
  onGone(): void
}
