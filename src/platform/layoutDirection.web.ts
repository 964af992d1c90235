import type { LayoutDirection } from './layoutDirection.types'

const KEY = 'vx_layout_rtl'

const startedRTL = typeof localStorage !== 'undefined' && localStorage.getItem(KEY) === '1'
if (typeof document !== 'undefined') document.documentElement.dir = startedRTL ? 'rtl' : 'ltr'

export const isRTL: LayoutDirection['isRTL'] = () => startedRTL

export const textStart: LayoutDirection['textStart'] = startedRTL
  ? { textAlign: 'right' }
  : undefined

export const forceRTL: LayoutDirection['forceRTL'] = (rtl) => {
  localStorage.setItem(KEY, rtl ? '1' : '0')
}
