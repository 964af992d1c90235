import type { Ref } from 'react'

export type DappViewHandle = {
  /** Runs a script in the page. With an origin, only a page of that origin gets to see it. */
  inject(script: string, origin?: string): void
  reload(): void
  goBack(): void
}

export type DappViewProps = {
  ref?: Ref<DappViewHandle>
  url: string
  /** What runs in the page at an address, before the page's own scripts. */
  firstScript(url: string): string
  userAgentSuffix: string
  /** Whether the view may load an address; asked before every navigation. */
  allows(url: string, isTopFrame: boolean): boolean
  /** A text that a page posted, or a frame inside of it. The platform names the origin, not the page. */
  onMessage(text: string, origin: string): void
  /** Without an address while nobody knows which site shows. */
  onNavigate(url: string, canGoBack: boolean): void
  /** The page wants a window of its own for an address. */
  onNewWindow(url: string): void
  /** The system ended the page. A new view has to take its place. */
  onGone(): void
}
