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

/** Content that the user shared from another app. */
export type ShareIntent = {
  text?: string
  webUrl?: string
  files?: SharedFile[]
  type: string
}

export type ShareInbox = {
  /** Subscribes to shared content, including content from before. Returns the function to unsubscribe. */
  onShare(listener: (intent: ShareIntent) => void): () => void
  /** Deletes the content after it was handled. */
  reset(): void
}
