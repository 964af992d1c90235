/** Sets the page's language for screen readers, the browser's translation and the variants of Chinese characters. */
export function setPageLanguage(locale: string) {
  if (typeof document !== 'undefined') document.documentElement.lang = locale
}
