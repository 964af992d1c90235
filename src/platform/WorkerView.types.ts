import type { Ref } from 'react'

export type WorkerViewHandle = {
  /** Runs a script in the page. */
  inject(script: string): void
}

export type WorkerViewProps = {
  ref?: Ref<WorkerViewHandle>
  /** The address of the page, on the service's own origin. Phones bring its text along. */
  url: string
  page: 'threshold' | 'privateKey'
  /** Runs in the page before any script of its own. */
  firstScript: string
  /** Texts that the page posts through `ReactNativeWebView.postMessage`. */
  onMessage(text: string): void
  /** The page ended, or could not be loaded. A new view has to take its place. */
  onGone(): void
}
