/** Saves a frame of a local video as a JPEG file and returns its URI. */
export type VideoThumbnail = (videoUri: string, atMs: number) => Promise<string>
