import { setStringAsync } from 'expo-clipboard'
import { mention } from './say'

/** `told`: a source text. */
export async function copyText(text: string, told = '已复制') {
  try {
    await setStringAsync(text)
    mention(told)
  } catch {
    // The clipboard keeps what it had, and nobody said otherwise.
  }
}
