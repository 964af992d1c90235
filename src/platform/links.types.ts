export type Links = {
  /** Opens an address outside the app; fails for one that could run or read something here. */
  openUrl(url: string): Promise<void>
  /** The app's page in the system settings. */
  openAppSettings(): Promise<void>
  /** The address that started the app, answered once. */
  launchUrl(): Promise<string | null>
  /** Addresses that arrive while the app runs. Answers how to unsubscribe. */
  onUrl(listener: (url: string) => void): () => void
  /** Offers a text to other apps. Answers false when the user changed their mind. */
  shareText(text: string): Promise<boolean>
}
