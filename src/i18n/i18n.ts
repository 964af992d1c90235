import AsyncStorage from '@react-native-async-storage/async-storage'
import { getLocales } from 'expo-localization'
import { useCallback } from 'react'
import { create } from 'zustand'
import { Alert } from '../platform/alert'
import { forceRTL, isRTL } from '../platform/layoutDirection'
import { setPageLanguage } from '../platform/pageLanguage'
import { platformText } from '../platform/platformText'
import { reloadApp } from '../platform/updates'
import { isolatePlaceholder } from '../ui/bidiText'
import { BRAND } from './brand'
import { type LangCode, type Language, languages, type TranslationTable } from './languages'
import { en } from './tables/english'

export type { LangCode, TranslationTable }
/** What the user chose; "system" follows the device. */
export type LangMode = 'system' | LangCode

const CODES = Object.keys(languages) as LangCode[]
/** Undefined for a language that a later version of the app has stored. */
const languageOf = (lang: LangCode): Language | undefined =>
  Object.hasOwn(languages, lang) ? languages[lang] : undefined

const tables: Partial<Record<LangCode, TranslationTable>> = { en }

/** Makes the texts of a language available to `translate`; fails while they are out of reach. */
async function loadTable(lang: LangCode): Promise<void> {
  tables[lang] ??= await languageOf(lang)?.table?.()
}

export type LangLabel = { mode: LangMode; label: string; native: string }

const label = (mode: LangMode, name: string): LangLabel => ({ mode, label: name, native: name })

export const LANG_LABELS: readonly LangLabel[] = [
  label('system', '跟随系统'),
  ...CODES.map((code) => label(code, languages[code].name)),
]

export const isRTLLang = (lang: LangCode) => languageOf(lang)?.isRTL === true

export const RTL_LANGS: readonly LangCode[] = CODES.filter(isRTLLang)

/** Simplified or traditional: what is written in Chinese only reads well in both. */
export const isChinese = (lang = useI18n.getState().lang) => lang === 'zh' || lang === 'zht'

/** The language that "system" stands for on this device. */
export function deviceLang(locale = getLocales()[0]?.languageTag ?? ''): LangCode {
  const tag = locale.toLowerCase()
  if (/^zh[-_]?(hant|tw|hk|mo)/.test(tag)) return 'zht'
  return CODES.find((code) => tag.startsWith(code)) ?? 'en'
}

/**
 * Looks a text up for a given language. Screens use `useT` instead. Some short Chinese words mean
 * several things, and only the place tells which: every other language takes the `clear` text then.
 */
export function translate(lang: LangCode, source: string, clear = source): string {
  const key = isChinese(lang) ? source : clear
  const lookUp = (text: string) => (lang === 'zh' ? text : find(tables, lang, text))
  const text = platformText(key, lookUp) ?? find(tables, 'en', key) ?? key
  // Texts name the product by this token, so that its name can change in one place.
  return text.replaceAll('Vexley', () => BRAND.name)
}

/** Own entries only: a text like "toString" must not find what every object has. */
function find(from: typeof tables, lang: LangCode, key: string): string | undefined {
  const table = Object.hasOwn(from, lang) ? from[lang] : undefined
  return table && Object.hasOwn(table, key) ? table[key] : undefined
}

/** The lookup for the language in use. The function changes only when the language does. */
export function useT(): Translate {
  const lang = useI18n((state) => state.lang)
  return useCallback((source, clear) => translate(lang, source, clear), [lang])
}

/** The same for code that is no component: in the language of this moment. */
export const translated: Translate = (source, clear) =>
  translate(useI18n.getState().lang, source, clear)

export type Translate = (source: string, clear?: string) => string

/** What a label in a list of labels hands to the lookup. */
export type Word = Readonly<Parameters<Translate>>

/** Fills the {placeholders} of a text that has already been looked up. */
export function fmtT(text: string, values: Readonly<Record<string, string | number>>): string {
  return text.replace(/\{(\w+)\}/g, (placeholder, name) =>
    Object.hasOwn(values, name) ? isolatePlaceholder(String(values[name]), text) : placeholder,
  )
}

export function joinList(items: readonly string[], lang = useI18n.getState().lang): string {
  if (lang === 'ar') return items.join('، ')
  return items.join(lang === 'zh' || lang === 'zht' || lang === 'ja' ? '、' : ', ')
}

/** The locale name for the platform's date formatting, which fails for one that is none. */
export function dateLocale(lang = useI18n.getState().lang): string {
  const language = languageOf(lang)
  return language ? (language.dates ?? lang) : 'en-US'
}

const MODE_KEY = 'vx_lang_mode'

type I18nState = {
  lang: LangCode
  mode: LangMode
  setMode(mode: LangMode): Promise<void>
}

let chosenLast: LangMode | undefined

export const useI18n = create<I18nState>()((set, get) => ({
  lang: 'en',
  mode: 'en',

  async setMode(mode) {
    chosenLast = mode
    const lang = resolve(mode)
    try {
      await loadTable(lang)
    } catch {
      // The language in use stays, and another tap asks again.
      const text = translate(get().lang, '网络异常,请检查网络后重试')
      return mode === chosenLast ? Alert.alert(text) : undefined
    }
    // A failed write costs the choice at the next start, not now.
    if (mode === chosenLast) await AsyncStorage.setItem(MODE_KEY, mode).catch(() => {})
    if (mode !== chosenLast) return // by now the user has chosen another
    const needsRestart = applyDirection(lang)
    set({ mode, lang })
    if (!needsRestart) return
    Alert.alert(
      translate(lang, '语言已切换'),
      translate(lang, '阿拉伯语为从右到左布局,请重启 App 以完整生效。'),
      [{ text: translate(lang, '立即重启'), onPress: () => void restart() }],
    )
  },
}))

/** Restores the chosen language at start. A fresh install is in English. */
export async function initI18n(): Promise<void> {
  try {
    const mode = ((await AsyncStorage.getItem(MODE_KEY)) ?? 'en') as LangMode
    const lang = resolve(mode)
    await loadTable(lang)
    applyDirection(lang)
    useI18n.setState({ mode, lang })
  } catch {
    // The app stays in English until the next start or choice.
  }
}

useI18n.subscribe(({ lang }) => setPageLanguage(lang === 'zht' ? 'zh-Hant' : lang))

const resolve = (mode: LangMode): LangCode => (mode === 'system' ? deviceLang() : mode)

/** Turns the layout round where the language needs it; true when that waits for a restart. */
function applyDirection(lang: LangCode): boolean {
  try {
    // Always: the user may be taking back a change that no restart has carried out yet.
    forceRTL(isRTLLang(lang))
    return isRTL() !== isRTLLang(lang)
  } catch {
    return false
  }
}

async function restart() {
  try {
    await reloadApp()
  } catch {
    // Then the new direction waits for the next start.
  }
}
