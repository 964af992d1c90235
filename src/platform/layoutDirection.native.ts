/*
 * Reads and sets the layout direction through I18nManager and leaves the start alignment of texts
 * to the phone.
 */
import { I18nManager } from 'react-native'
import type { LayoutDirection } from './layoutDirection.types'

export const isRTL: LayoutDirection['isRTL'] = () => I18nManager.isRTL

export const textStart: LayoutDirection['textStart'] = undefined

export const forceRTL: LayoutDirection['forceRTL'] = (rtl) => {
  I18nManager.allowRTL(rtl)
  I18nManager.forceRTL(rtl)
}
