import { I18nManager, Platform } from 'react-native'

const isWeb = Platform.OS === 'web'
const KEY = 'vx_layout_rtl'

/** Browsers that block site storage throw even when reading. */
function wasRTL(): boolean {
  try {
    const stored = localStorage.getItem(KEY)
    if (stored) return stored === '1'
    // The first start after choosing Arabic: no direction is stored yet.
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

/** Whether the app has a right-to-left layout. */
export const isRTL = () => startedRTL

/**
 * Aligns all texts to the start of the layout. Phones do this by themselves, but browsers align each text
 * by its letters: Latin names would be on the wrong side of an Arabic screen.
 */
export const textStart = isWeb && startedRTL ? ({ textAlign: 'right' } as const) : undefined

/** Takes effect at the next start of the app. */
export function forceRTL(rtl: boolean) {
  if (isWeb) return localStorage.setItem(KEY, rtl ? '1' : '0')
  I18nManager.allowRTL(rtl)
  I18nManager.forceRTL(rtl)
}
