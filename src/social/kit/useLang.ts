import { isChinese, type LangCode, useI18n } from '../../i18n/i18n'

/**
 * The language in which trades are told. They are written in Chinese and English only, and English
 * stands in for every other language, as it does for texts without a translation.
 */
export const useLang = (): LangCode => useI18n(({ lang }) => (isChinese(lang) ? lang : 'en'))
