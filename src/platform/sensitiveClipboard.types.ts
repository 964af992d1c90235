/**
 * Copies a text that the system itself drops after so many seconds, also when the app has been left
 * or ended. Answers false where nobody but the app can clear the clipboard.
 */
export type CopyWithExpiry = (text: string, seconds: number) => boolean
