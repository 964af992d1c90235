export type Links = {
  /** Opens a URL outside the app. Throws for URLs that could run code or read data here. */
  openUrl(url: string): Promise<void>
  /** Opens the app's page in the system settings. */
  openAppSettings(): Promise<void>
  /** Returns the URL that started the app, but only once. */
  launchUrl(): Promise<string | null>
  /** Subscribes to URLs that arrive while the app runs. Returns the function to unsubscribe. */
  onUrl(listener: (url: string) => void): () => void
  /** Opens the share sheet for a text. */
  shareText(text: string): Promise<void>
}
