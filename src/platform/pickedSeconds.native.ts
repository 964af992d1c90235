/** The length of a picked video, which the picker tells in milliseconds. */
export const pickedSeconds = (duration: number) => Math.round(duration / 1000)
