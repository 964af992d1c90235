import type { WebPageType } from './WebPage.types'

/** The page may do anything in its frame, but not navigate the app's own page. */
export const FREE_FRAME =
  'allow-scripts allow-same-origin allow-forms allow-modals allow-popups allow-popups-to-escape-sandbox'

export const WebPage: WebPageType = ({ url, title }) => (
  <iframe
    src={url}
    title={title}
    sandbox={FREE_FRAME}
    allow="payment; camera; clipboard-write"
    referrerPolicy="origin"
    style={{ flex: 1, width: '100%', border: 0 }}
  />
)
