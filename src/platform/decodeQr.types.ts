/** Returns the text of the first QR code in a picture, or null if there is none. */
export type DecodeQr = (pictureUri: string) => Promise<string | null>
