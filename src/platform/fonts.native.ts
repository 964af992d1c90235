/** The fonts are part of the installed app: see app.config.js. */
export const fontsSettled = Promise.resolve()
