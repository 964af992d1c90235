import type { IncomingHttpHeaders } from 'node:http'
import { type LangCode, type Language, languages } from '../src/i18n/languages'
import { en } from '../src/i18n/tables/english'
import { isolatePlaceholder } from '../src/ui/bidiText'

export type { LangCode }

const tables: Partial<Record<LangCode, Readonly<Record<string, string>>>> = { en }

export const asLanguage = (code: unknown) =>
  typeof code === 'string' && Object.hasOwn(languages, code) ? (code as LangCode) : null

/** Loads the texts of all languages for `inLanguage`. */
export async function loadLanguages(): Promise<void> {
  const load = async ([lang, { table }]: [string, Language]) => {
    tables[lang as LangCode] ??= await table?.()
  }
  await Promise.all(Object.entries(languages).map(load))
}

/** The language of the app, or null for other clients, such as a browser that opens a link. */
export const appLanguage = (headers: IncomingHttpHeaders) => asLanguage(headers['x-app-language'])

/** The language of the client. `asked` comes from clients that only know Chinese and English. */
export function readerLanguage(headers: IncomingHttpHeaders, requested?: string): LangCode {
  const tag = headers['accept-language']?.toLowerCase() ?? ''
  const preferred = /^zh-(hant|tw|hk|mo)/.test(tag) ? 'zht' : tag.match(/^[a-z]+/)?.[0]
  return appLanguage(headers) ?? asLanguage(requested) ?? asLanguage(preferred) ?? 'en'
}

/** For content that exists only in Chinese and English. */
export const chineseOrEnglish = (headers: IncomingHttpHeaders) =>
  readerLanguage(headers).startsWith('zh') ? 'zh' : 'en'

/** Translates a Chinese source text. Falls back to English. */
export function inLanguage(text: string, lang: LangCode, values: Record<string, string> = {}) {
  const find = (from: LangCode) => {
    const table = tables[from]
    return table && Object.hasOwn(table, text) ? table[text] : undefined
  }
  const sentence = lang === 'zh' ? text : (find(lang) ?? find('en') ?? text)
  return sentence.replace(/\{(\w+)\}/g, (placeholder, name) =>
    isolatePlaceholder(values[name] ?? placeholder, sentence),
  )
}

/**
 * Returns a field in the user's language. The app shows the second field, such as `titleEn`, unless it is
 * set to Chinese.
 */
export function inBothFields<Name extends string>(
  name: Name,
  lang: LangCode,
  textIn: (lang: LangCode) => string,
) {
  const other = lang.startsWith('zh') ? 'en' : lang
  return { [name]: textIn(lang), [`${name}En`]: textIn(other) } as Record<
    Name | `${Name}En`,
    string
  >
}

/** Returns the name of a month in one of the app's languages. */
export const monthIn = (lang: LangCode, month: Date) => {
  const { dates = lang }: Language = languages[lang]
  return month.toLocaleDateString(dates, { month: 'long', timeZone: 'UTC' })
}
