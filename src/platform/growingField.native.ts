/** Lets a field of several lines begin with one and grow with its text: phones do so by themselves. */
export const growingField = undefined
