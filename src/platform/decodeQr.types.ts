/** The text of the first QR code in a picture, or null when there is none. */
export type DecodeQr = (pictureUri: string) => Promise<string | null>
