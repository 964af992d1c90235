export type SharedFile = {
  path: string
  mimeType?: string
  fileName?: string
  size?: number
  width?: number
  height?: number
  /** Milliseconds. */
  duration?: number
}

/** What the user shared into the app from another one. */
export type ShareIntent = {
  text?: string
  webUrl?: string
  files?: SharedFile[]
  type: string
}

export type ShareInbox = {
  /** Hears of shared content that waits now or arrives later. Answers how to unsubscribe. */
  onShare(listener: (intent: ShareIntent) => void): () => void
  /** Forgets the content that waits. */
  reset(): void
}
