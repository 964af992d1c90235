import { requireOptionalNativeModule } from 'expo'

/** Returns false if the system can't clear the clipboard by itself. */
type CopyWithExpiry = (text: string, seconds: number) => boolean
const module = requireOptionalNativeModule<{ copySensitive: CopyWithExpiry }>('vx-screen-guard')

/** Copies a secret that the system deletes from the clipboard after a while, even if the app has ended. */
export const copyWithExpiry: CopyWithExpiry = (text, seconds) => {
  try {
    return module?.copySensitive(text, seconds) ?? false
  } catch {
    return false
  }
}
