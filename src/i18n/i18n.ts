import AsyncStorage from '@react-native-async-storage/async-storage'
import { getLocales } from 'expo-localization'
import { useCallback } from 'react'
import { create } from 'zustand'
import { Alert } from '../platform/alert'
import { forceRTL, isRTL } from '../platform/layoutDirection'
import { setPageLanguage } from '../platform/pageLanguage'
import { reloadApp } from '../platform/updates'
import { BRAND } from './brand'
import { en } from './tables/english'

/** From the Chinese text as the code writes it to the text shown in its place. */
export type TranslationTable = Readonly<Record<string, string>>

const CODES = [
  'zh',
  'zht',
  'en',
  'es',
  'pt',
  'fr',
  'de',
  'ru',
  'ja',
  'hi',
  'ar',
  'vi',
  'th',
  'ms',
  'ko',
] as const

export type LangCode = (typeof CODES)[number]
/** What the user chose; "system" follows the device. */
export type LangMode = 'system' | LangCode

/** Chinese is the language of the sources and needs no table. English stands in for every other. */
const tables: Partial<Record<LangCode, TranslationTable>> = { en }

/** Fetched when the language is chosen: together they are larger than the app itself. */
const furtherTables: Partial<Record<LangCode, () => Promise<TranslationTable>>> = {
  zht: async () => (await import('./tables/zht')).ZHT,
  es: async () => (await import('./tables/es')).ES,
  pt: async () => (await import('./tables/pt')).PT,
  fr: async () => (await import('./tables/fr')).FR,
  de: async () => (await import('./tables/de')).DE,
  ru: async () => (await import('./tables/ru')).RU,
  ja: async () => (await import('./tables/ja')).JA,
  hi: async () => (await import('./tables/hi')).HI,
  ar: async () => (await import('./tables/ar')).AR,
  vi: async () => (await import('./tables/vi')).VI,
  th: async () => (await import('./tables/th')).TH,
  ms: async () => (await import('./tables/ms')).MS,
  ko: async () => (await import('./tables/ko')).KO,
}

/** Makes the texts of a language available to `translate`. */
export async function loadTable(lang: LangCode): Promise<void> {
  try {
    tables[lang] ??= await furtherTables[lang]?.()
  } catch {
    // Out of reach: the texts are English until the language is asked for again.
  }
}

export type LangLabel = { mode: LangMode; label: string; native: string }

const label = (mode: LangMode, name: string): LangLabel => ({ mode, label: name, native: name })

export const LANG_LABELS: readonly LangLabel[] = [
  label('system', '跟随系统'),
  // texts off: every language is listed under its own name
  label('zh', '中文'),
  label('zht', '繁體中文'),
  label('en', 'English'),
  label('es', 'Español'),
  label('pt', 'Português'),
  label('fr', 'Français'),
  label('de', 'Deutsch'),
  label('ru', 'Русский'),
  label('ja', '日本語'),
  label('hi', 'हिन्दी'),
  label('ar', 'العربية'),
  label('vi', 'Tiếng Việt'),
  label('th', 'ไทย'),
  label('ms', 'Bahasa Melayu'),
  label('ko', '한국어'),
  // texts on
]

export const RTL_LANGS: readonly LangCode[] = ['ar']

export const isRTLLang = (lang: LangCode) => RTL_LANGS.includes(lang)

/** The language that "system" stands for on this device. */
export function deviceLang(locale = getLocales()[0]?.languageTag ?? ''): LangCode {
  const tag = locale.toLowerCase()
  if (/^zh[-_]?(hant|tw|hk|mo)/.test(tag)) return 'zht'
  return CODES.find((code) => tag.startsWith(code)) ?? 'en'
}

/** Looks a text up for a given language. Screens use `useT` instead. */
export function translate(lang: LangCode, key: string): string {
  const text = lang === 'zh' ? key : (find(tables, lang, key) ?? find(tables, 'en', key) ?? key)
  // Texts name the product by this token, so that its name can change in one place.
  return text.replaceAll('Vexley', () => BRAND.name)
}

/** Own entries only: a text like "toString" must not find what every object has. */
function find(from: typeof tables, lang: LangCode, key: string): string | undefined {
  const table = Object.hasOwn(from, lang) ? from[lang] : undefined
  return table && Object.hasOwn(table, key) ? table[key] : undefined
}

/** The lookup for the language in use. The function changes only when the language does. */
export function useT(): (key: string) => string {
  const lang = useI18n((state) => state.lang)
  return useCallback((key) => translate(lang, key), [lang])
}

/** Fills the {placeholders} of a text that has already been looked up. */
export function fmtT(text: string, values: Readonly<Record<string, string | number>>): string {
  return text.replace(/\{(\w+)\}/g, (placeholder, name) =>
    Object.hasOwn(values, name) ? String(values[name]) : placeholder,
  )
}

export function joinList(items: readonly string[], lang = useI18n.getState().lang): string {
  if (lang === 'ar') return items.join('، ')
  return items.join(lang === 'zh' || lang === 'zht' || lang === 'ja' ? '、' : ', ')
}

const dateLocales: Partial<Record<LangCode, string>> = {
  zh: 'zh-CN',
  zht: 'zh-CN',
  ar: 'ar-u-nu-latn', // the digits of the amounts beside the dates
}

/** The locale name for the platform's date formatting, which fails for one that is none. */
export function dateLocale(lang = useI18n.getState().lang): string {
  if (lang === 'en' || !CODES.includes(lang)) return 'en-US'
  return dateLocales[lang] ?? lang
}

const MODE_KEY = 'vx_lang_mode'

type I18nState = {
  lang: LangCode
  mode: LangMode
  setMode(mode: LangMode): Promise<void>
}

let chosenLast: LangMode | undefined

export const useI18n = create<I18nState>()((set) => ({
  lang: 'en',
  mode: 'en',

  async setMode(mode) {
    chosenLast = mode
    // A failed write costs the choice at the next start, not now.
    await AsyncStorage.setItem(MODE_KEY, mode).catch(() => {})
    const lang = resolve(mode)
    await loadTable(lang)
    if (mode !== chosenLast) return // by now the user has chosen another
    const needsRestart = applyDirection(lang)
    set({ mode, lang })
    for (const listener of chosenListeners) listener()
    if (!needsRestart) return
    Alert.alert(
      translate(lang, '语言已切换'),
      translate(lang, '阿拉伯语为从右到左布局,请重启 App 以完整生效。'),
      [{ text: 'OK', onPress: () => void restart() }],
    )
  },
}))

const chosenListeners = new Set<() => void>()

/** Calls back whenever the user has chosen a language. Returns how to stop that. */
export function onLanguageChosen(listener: () => void): () => void {
  chosenListeners.add(listener)
  return () => void chosenListeners.delete(listener)
}

/** Restores the chosen language at start. A fresh install is in English. */
export async function initI18n(): Promise<void> {
  try {
    const mode = ((await AsyncStorage.getItem(MODE_KEY)) ?? 'en') as LangMode
    const lang = resolve(mode)
    applyDirection(lang)
    await loadTable(lang)
    useI18n.setState({ mode, lang })
  } catch {
    // The app stays in English.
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
