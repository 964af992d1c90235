import { setStringAsync } from 'expo-clipboard'
import { translated } from '../i18n/i18n'
import { toast } from './toast'

/** Copies a text, and says so in a source text. Where nothing was copied, nothing says it was. */
export const copyText = (text: string, told = '已复制') =>
  setStringAsync(text).then(
    () => toast(translated(told)),
    () => {},
  )
