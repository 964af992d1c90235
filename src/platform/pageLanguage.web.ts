/** For screen readers, for the browser's offer to translate and for its choice among Han letters. */
export const setPageLanguage = (locale: string) => {
  if (typeof document !== 'undefined') document.documentElement.lang = locale
}
