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
/** The user's choice. "system" follows the device. */
export type LangMode = 'system' | LangCode

const CODES = Object.keys(languages) as LangCode[]
/** Undefined if a later version of the app has stored a language that this one lacks. */
const languageOf = (lang: LangCode): Language | undefined =>
  Object.hasOwn(languages, lang) ? languages[lang] : undefined

const tables: Partial<Record<LangCode, TranslationTable>> = { en }

/** Loads the texts of a language for `translate`. Throws while offline. */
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

/** Whether the language is simplified or traditional Chinese. Users of one can read the other. */
export const isChinese = (lang = useI18n.getState().lang) => lang === 'zh' || lang === 'zht'

/** Returns the language for "system" on this device. */
export function deviceLang(locale = getLocales()[0]?.languageTag ?? ''): LangCode {
  const tag = locale.toLowerCase()
  if (/^zh[-_]?(hant|tw|hk|mo)/.test(tag)) return 'zht'
  return CODES.find((code) => tag.startsWith(code)) ?? 'en'
}

/**
 * Translates a text into the given language. Screens use `useT` instead. Some short Chinese texts
 * have several meanings: for these, `clear` is an unambiguous source text for all other languages.
 */
export function translate(lang: LangCode, source: string, clear = source): string {
  const key = isChinese(lang) ? source : clear
  const lookUp = (text: string) => (lang === 'zh' ? text : findText(tables, lang, text))
  const text = platformText(key, lookUp) ?? findText(tables, 'en', key) ?? key
  // Texts contain this placeholder for the product name, so that the name can be changed in one
  // place.
  return text.replaceAll('Vexley', () => BRAND.name)
}

/** Ignores inherited properties, such as "toString". */
function findText(allTables: typeof tables, lang: LangCode, key: string): string | undefined {
  const table = Object.hasOwn(allTables, lang) ? allTables[lang] : undefined
  return table && Object.hasOwn(table, key) ? table[key] : undefined
}

/** Returns the function that translates into the current language. It changes only with the language. */
export function useT(): Translate {
  const lang = useI18n((state) => state.lang)
  return useCallback((source, clear) => translate(lang, source, clear), [lang])
}

/** Like `useT`, for code outside of components. */
export const translated: Translate = (source, clear) =>
  translate(useI18n.getState().lang, source, clear)

export type Translate = (source: string, clear?: string) => string

/** The arguments for `t`, to store in a list of labels. */
export type TranslateArgs = Readonly<Parameters<Translate>>

/** Fills the {placeholders} of a translated text. */
export function fmtT(text: string, values: Readonly<Record<string, string | number>>): string {
  return text.replace(/\{(\w+)\}/g, (placeholder, name) =>
    Object.hasOwn(values, name) ? isolatePlaceholder(String(values[name]), text) : placeholder,
  )
}

export function joinList(items: readonly string[], lang = useI18n.getState().lang): string {
  if (lang === 'ar') return items.join('، ')
  return items.join(lang === 'zh' || lang === 'zht' || lang === 'ja' ? '、' : ', ')
}

/** Returns the locale for date formats. `Intl` throws for unknown ones. */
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

let latestChoice: LangMode | undefined

export const useI18n = create<I18nState>()((set, get) => ({
  lang: 'en',
  mode: 'en',

  async setMode(mode) {
    latestChoice = mode
    const lang = resolve(mode)
    try {
      await loadTable(lang)
    } catch {
      // Keeps the current language. The user can try again.
      const text = translate(get().lang, '网络异常,请检查网络后重试')
      return mode === latestChoice ? Alert.alert(text) : undefined
    }
    // If this fails, the choice is lost at the next start.
    if (mode === latestChoice) await AsyncStorage.setItem(MODE_KEY, mode).catch(() => {})
    if (mode !== latestChoice) return // the user has chosen another language meanwhile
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

/** Restores the chosen language at startup. The default is English. */
export async function initI18n(): Promise<void> {
  try {
    const mode = ((await AsyncStorage.getItem(MODE_KEY)) ?? 'en') as LangMode
    const lang = resolve(mode)
    await loadTable(lang)
    if (latestChoice) return // the user has chosen a language meanwhile
    applyDirection(lang)
    useI18n.setState({ mode, lang })
  } catch {
    // The app stays in English until the next start.
  }
}

useI18n.subscribe(({ lang }) => setPageLanguage(lang === 'zht' ? 'zh-Hant' : lang))

const resolve = (mode: LangMode): LangCode => (mode === 'system' ? deviceLang() : mode)

/** Sets the layout direction for the language. Returns true if that requires a restart. */
function applyDirection(lang: LangCode): boolean {
  try {
    // Always called, because it may have to revert a change that waits for a restart.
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
    // The new direction applies after the next start.
  }
}
