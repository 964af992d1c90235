/** The length of a picked video, which the browser's side of the picker tells in seconds. */
export const pickedSeconds = (duration: number) => Math.round(duration)
