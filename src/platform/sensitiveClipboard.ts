import { requireOptionalNativeModule } from 'expo'

/** Answers false where nobody but the app can clear the clipboard. */
type CopyWithExpiry = (text: string, seconds: number) => boolean
const module = requireOptionalNativeModule<{ copySensitive: CopyWithExpiry }>('vx-screen-guard')

/** Copies a text that the system itself drops after a while, also when the app has been left or ended. */
export const copyWithExpiry: CopyWithExpiry = (text, seconds) => {
  try {
    return module?.copySensitive(text, seconds) ?? false
  } catch {
    return false
  }
}
