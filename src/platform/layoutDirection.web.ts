import type { LayoutDirection } from './layoutDirection.types'

const KEY = 'vx_layout_rtl'

/** A browser that lets sites store nothing refuses even the question. */
function wasRTL(): boolean {
  try {
    return localStorage.getItem(KEY) === '1'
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
