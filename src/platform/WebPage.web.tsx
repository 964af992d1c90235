import type { WebPageType } from './WebPage.types'

/** The page may do what it likes in its frame, but not lead the app itself elsewhere. */
const ALLOWED = 'allow-scripts allow-same-origin allow-forms allow-modals allow-popups'

export const WebPage: WebPageType = ({ url, title }) => (
  <iframe
    src={url}
    title={title}
    sandbox={`${ALLOWED} allow-popups-to-escape-sandbox`}
    allow="payment; camera; clipboard-write"
    referrerPolicy="origin"
    style={{ flex: 1, width: '100%', border: 0 }}
  />
)
