/*
 * Passes the text to an optional native module, and answers false if that is absent or throws.
 */
import { requireOptionalNativeModule } from 'expo'
import type { CopyWithExpiry } from './sensitiveClipboard.types'

const module = requireOptionalNativeModule<{ copySensitive: CopyWithExpiry }>('vx-screen-guard')

export const copyWithExpiry: CopyWithExpiry = (text, seconds) => {
  try {
    return module?.copySensitive(text, seconds) ?? false
  } catch {
    return false
  }
}
