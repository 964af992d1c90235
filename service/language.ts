import type { IncomingHttpHeaders } from 'node:http'
import { type LangCode, type Language, languages } from '../src/i18n/languages'
import { en } from '../src/i18n/tables/english'
import { isolatePlaceholder } from '../src/ui/bidiText'

export type { LangCode }

const tables: Partial<Record<LangCode, Readonly<Record<string, string>>>> = { en }

export const asLanguage = (code: unknown) =>
  typeof code === 'string' && Object.hasOwn(languages, code) ? (code as LangCode) : null

/** Makes the texts of all languages available to `inLanguage`. */
export async function loadLanguages(): Promise<void> {
  const load = async ([lang, { table }]: [string, Language]) => {
    tables[lang as LangCode] ??= await table?.()
  }
  await Promise.all(Object.entries(languages).map(load))
}

/** The language that the app names; null in other requests, such as those of a browser itself. */
export const appLanguage = (headers: IncomingHttpHeaders) => asLanguage(headers['x-app-language'])

/** The language of whoever asks. `asked` is for clients that know Chinese and English alone. */
export function readerLanguage(headers: IncomingHttpHeaders, asked?: string): LangCode {
  const tag = headers['accept-language']?.toLowerCase() ?? ''
  const wanted = /^zh-(hant|tw|hk|mo)/.test(tag) ? 'zht' : tag.match(/^[a-z]+/)?.[0]
  return appLanguage(headers) ?? asLanguage(asked) ?? asLanguage(wanted) ?? 'en'
}

/** For what exists in two languages only. */
export const chineseOrEnglish = (headers: IncomingHttpHeaders) =>
  readerLanguage(headers).startsWith('zh') ? 'zh' : 'en'

/** A Chinese source text for its reader: in the own language or else in English. */
export function inLanguage(text: string, lang: LangCode, values: Record<string, string> = {}) {
  const find = (from: LangCode) => {
    const table = tables[from]
    return table && Object.hasOwn(table, text) ? table[text] : undefined
  }
  const sentence = lang === 'zh' ? text : (find(lang) ?? find('en') ?? text)
  return sentence.replace(/\{(\w+)\}/g, (whole, name) =>
    isolatePlaceholder(values[name] ?? whole, sentence),
  )
}

/**
 * A field in the language of the reader. The app shows the second of its two names, such as `titleEn`,
 * to whoever reads no Chinese.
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

/** The name of a month; `lang` is one of ours. */
export const monthIn = (lang: LangCode, month: Date) => {
  const { dates = lang }: Language = languages[lang]
  return month.toLocaleDateString(dates, { month: 'long', timeZone: 'UTC' })
}
