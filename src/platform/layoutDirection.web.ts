import type { LayoutDirection } from './layoutDirection.types'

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

const startedRTL = wasRTL()
if (typeof document !== 'undefined') document.documentElement.dir = startedRTL ? 'rtl' : 'ltr'

export const isRTL: LayoutDirection['isRTL'] = () => startedRTL

export const textStart: LayoutDirection['textStart'] = startedRTL
  ? { textAlign: 'right' }
  : undefined

export const forceRTL: LayoutDirection['forceRTL'] = (rtl) => {
  localStorage.setItem(KEY, rtl ? '1' : '0')
}
