import { I18nManager, Platform } from 'react-native'

const isWeb = Platform.OS === 'web'
const KEY = 'vx_layout_rtl'

/** A browser that lets sites store nothing refuses even the question. */
function wasRTL(): boolean {
  try {
    const kept = localStorage.getItem(KEY)
    if (kept) return kept === '1'
    // Nothing has drawn this language here before.
    const language = localStorage.getItem('vx_lang_mode') ?? ''
    return /^ar\b/.test(language === 'system' ? navigator.language : language)
  } catch {
    return false
  }
}

const startedRTL = isWeb ? wasRTL() : I18nManager.isRTL
if (isWeb && typeof document !== 'undefined') {
  document.documentElement.dir = startedRTL ? 'rtl' : 'ltr'
}

/** Whether the running app is laid out from right to left. */
export const isRTL = () => startedRTL

/**
 * What every text needs to begin where the layout does. Phones see to it themselves; browsers go by the
 * letters, so that a name in Latin letters would stand on the wrong side of an Arabic screen.
 */
export const textStart = isWeb && startedRTL ? ({ textAlign: 'right' } as const) : undefined

/** Takes effect with the next start of the app. */
export function forceRTL(rtl: boolean) {
  if (isWeb) return localStorage.setItem(KEY, rtl ? '1' : '0')
  I18nManager.allowRTL(rtl)
  I18nManager.forceRTL(rtl)
}
