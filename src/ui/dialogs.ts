import { translated } from '../i18n/i18n'
import { Alert } from '../platform/alert'
import type { AlertButton } from '../platform/alert.types'

/** All texts arrive translated. Without a `no` it is "Cancel". */
type Look = { style?: AlertButton['style']; no?: string }

/** Asks before something is done. Whoever closes the question does not agree. */
export const askToConfirm = (
  title: string,
  message: string | undefined,
  yes: string,
  look: Look = {},
) =>
  new Promise<boolean>((answer) => {
    const buttons: AlertButton[] = [
      { text: look.no ?? translated('取消'), style: 'cancel', onPress: () => answer(false) },
      { text: yes, style: look.style, onPress: () => answer(true) },
    ]
    Alert.alert(title, message, buttons, { cancelable: true, onDismiss: () => answer(false) })
  })

/** Shows a message with one button. Takes source texts or translated ones, and ends when it is closed. */
export const showMessage = (title: string, message?: string, button = '好的') =>
  new Promise<void>((resolve) => {
    const buttons = [{ text: translated(button), onPress: resolve }]
    Alert.alert(translated(title), message && translated(message), buttons)
  })
