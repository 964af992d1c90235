import { setStringAsync } from 'expo-clipboard'
import { translated } from '../i18n/i18n'
import { toast } from './toast'

/** Copies a text and shows a toast with the given source text. Shows no toast if copying failed. */
export const copyText = (text: string, message = '已复制') =>
  setStringAsync(text).then(
    () => toast(translated(message)),
    () => {},
  )
