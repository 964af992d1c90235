/** Maps Chinese source texts to translations. */
export type TranslationTable = Readonly<Record<string, string>>

export type Language = {
  /** The name of the language in the language itself. */
  name: string
  /**
   * Loads the texts when the user chooses the language, because all tables together are larger than
   * the app.
   */
  table?: () => Promise<TranslationTable>
  isRTL?: boolean
  /** The locale for date formats, if it differs from the code. */
  dates?: string
}

// texts off: every language is listed under its own name
/** The supported languages, in the order of the settings. */
export const languages = {
  // The language of the source texts.
  zh: { name: '中文', dates: 'zh-CN' },
  zht: {
    name: '繁體中文',
    table: async () => (await import('./tables/zht')).ZHT,
    dates: 'zh-CN',
  },
  // The fallback for missing texts, so it is always loaded.
  en: { name: 'English', dates: 'en-US' },
  es: { name: 'Español', table: async () => (await import('./tables/es')).ES },
  pt: { name: 'Português', table: async () => (await import('./tables/pt')).PT },
  fr: { name: 'Français', table: async () => (await import('./tables/fr')).FR },
  de: { name: 'Deutsch', table: async () => (await import('./tables/de')).DE },
  ru: { name: 'Русский', table: async () => (await import('./tables/ru')).RU },
  ja: { name: '日本語', table: async () => (await import('./tables/ja')).JA },
  hi: { name: 'हिन्दी', table: async () => (await import('./tables/hi')).HI },
  ar: {
    name: 'العربية',
    table: async () => (await import('./tables/ar')).AR,
    isRTL: true,
    dates: 'ar-u-nu-latn', // Latin digits, as in amounts
  },
  vi: { name: 'Tiếng Việt', table: async () => (await import('./tables/vi')).VI },
  th: { name: 'ไทย', table: async () => (await import('./tables/th')).TH },
  ms: { name: 'Bahasa Melayu', table: async () => (await import('./tables/ms')).MS },
  ko: { name: '한국어', table: async () => (await import('./tables/ko')).KO },
} satisfies Record<string, Language>
// texts on

export type LangCode = keyof typeof languages
