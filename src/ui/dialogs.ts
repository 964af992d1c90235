import { translated } from '../i18n/i18n'
import { Alert } from '../platform/alert'
import type { AlertButton } from '../platform/alert.types'

/** All texts are already translated. `no` is "Cancel" by default. */
type Options = { style?: AlertButton['style']; no?: string }

/** Shows a confirmation dialog. Resolves to false if the dialog is dismissed. */
export const askToConfirm = (
  title: string,
  message: string | undefined,
  yes: string,
  options: Options = {},
) =>
  new Promise<boolean>((resolve) => {
    const buttons: AlertButton[] = [
      { text: options.no ?? translated('取消'), style: 'cancel', onPress: () => resolve(false) },
      { text: yes, style: options.style, onPress: () => resolve(true) },
    ]
    Alert.alert(title, message, buttons, { cancelable: true, onDismiss: () => resolve(false) })
  })

/** Shows a message with one button, and resolves when it is closed. Takes source texts or translated ones. */
export const showMessage = (title: string, message?: string, button = '好的') =>
  new Promise<void>((resolve) => {
    const buttons = [{ text: translated(button), onPress: resolve }]
    Alert.alert(translated(title), message && translated(message), buttons)
  })
