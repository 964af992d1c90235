/*
 * Returns the current language and rerenders the caller when it changes.
 */
import { type LangCode, useI18n } from '../../i18n/i18n'

export const useLang = (): LangCode => useI18n(({ lang }) => lang)
