/** For screen readers, for a browser's offer to translate and for its choice among Han letters. */
export function setPageLanguage(locale: string) {
  if (typeof document !== 'undefined') document.documentElement.lang = locale
}
