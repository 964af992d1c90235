import type { Ref } from 'react'

export type DappViewHandle = {
  /** Runs a script in the page. With an origin, only if the page still has it. */
  inject(script: string, origin?: string): void
  reload(): void
  goBack(): void
}

export type DappViewProps = {
  ref?: Ref<DappViewHandle>
  url: string
  /** Returns the script that runs before the page's own scripts. */
  firstScript(url: string): string
  userAgentSuffix: string
  /** Called before every navigation. Returns whether the view may load the URL. */
  allows(url: string, isTopFrame: boolean): boolean
  /** Called with messages of the page or its frames. The origin comes from the platform, not from the page. */
  onMessage(text: string, origin: string): void
  /** Called with an empty URL while the current site is unknown. */
  onNavigate(url: string, canGoBack: boolean): void
  /** Called when the page opens a URL in a new window. */
  onNewWindow(url: string): void
  /** Called when the system has ended the page. Mount a new view. */
  onGone(): void
}
