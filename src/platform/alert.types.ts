export type AlertButton = {
  text?: string
  style?: 'default' | 'cancel' | 'destructive'
  onPress?: () => void
}

export type AlertOptions = { cancelable?: boolean; onDismiss?: () => void }

export type AlertApi = {
  /** Takes translated texts. Without buttons, it has a single "OK". */
  alert(title: string, message?: string, buttons?: AlertButton[], options?: AlertOptions): void
}
