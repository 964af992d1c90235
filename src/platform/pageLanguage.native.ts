/** Only a browser asks which language a page is in. */
export const setPageLanguage = (_locale: string) => {}
