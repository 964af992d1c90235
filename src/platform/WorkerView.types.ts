import type { Ref } from 'react'

export type WorkerViewHandle = {
  /** Runs a script in the page. */
  inject(script: string): void
}

export type WorkerViewProps = {
  ref?: Ref<WorkerViewHandle>
  /** URL of the page on the service's origin. Phone builds contain its HTML. */
  url: string
  page: 'threshold' | 'privateKey'
  /** Runs before the page's own scripts. */
  firstScript: string
  /** Called with messages that the page sends through `ReactNativeWebView.postMessage`. */
  onMessage(text: string): void
  /** Called if the page has crashed or could not be loaded. Mount a new view. */
  onGone(): void
}
