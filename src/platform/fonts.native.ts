/** Fonts are part of the native build, see app.config.js. */
export const fontsSettled = Promise.resolve()
