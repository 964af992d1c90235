/** From the Chinese text as the code writes it to the text shown in its place. */
export type TranslationTable = Readonly<Record<string, string>>

export type Language = {
  /** As its readers call it. */
  name: string
  /** The texts, fetched when the language is chosen: together they are larger than the app itself. */
  table?: () => Promise<TranslationTable>
  isRTL?: boolean
  /** For the platform's date formatting, where the code of the language does not do. */
  dates?: string
}

// texts off: every language is listed under its own name
/** All that a language needs, in the order in which users choose from them. */
export const languages = {
  // The sources are written in it.
  zh: { name: '中文', dates: 'zh-CN' },
  zht: {
    name: '繁體中文',
    table: async () => (await import('./tables/zht')).ZHT,
    dates: 'zh-CN',
  },
  // Stands in for every other, so it is always there.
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
    dates: 'ar-u-nu-latn', // the digits of the amounts beside the dates
  },
  vi: { name: 'Tiếng Việt', table: async () => (await import('./tables/vi')).VI },
  th: { name: 'ไทย', table: async () => (await import('./tables/th')).TH },
  ms: { name: 'Bahasa Melayu', table: async () => (await import('./tables/ms')).MS },
  ko: { name: '한국어', table: async () => (await import('./tables/ko')).KO },
} satisfies Record<string, Language>
// texts on

export type LangCode = keyof typeof languages
