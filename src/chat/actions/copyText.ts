import { setStringAsync } from 'expo-clipboard'
import { mention } from './say'

export async function copyText(text: string) {
  try {
    await setStringAsync(text)
    mention('已复制')
  } catch {
    // The clipboard keeps what it had, and nobody said otherwise.
  }
}
