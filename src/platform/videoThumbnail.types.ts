/** Writes one frame of a local video as a JPEG file and answers its address. */
export type VideoThumbnail = (videoUri: string, atMs: number) => Promise<string>
