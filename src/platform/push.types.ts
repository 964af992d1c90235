export type PushPermission = 'granted' | 'denied' | 'undetermined'

/** The data record that the service put into a notification. */
export type PushData = Record<string, unknown>

export type Push = {
  /** Emulators get no notifications. */
  isRealDevice: boolean
  /** Creates or renames the one channel under which Android lists the app's notifications. */
  nameChannel(name: string): Promise<void>
  permission(): Promise<PushPermission>
  requestPermission(): Promise<PushPermission>
  /** The address under which the push service reaches this device. */
  token(projectId: string): Promise<string | null>
  /** Takes away what was shown; the push service reaches this device only when a token is asked for again. */
  cancel(): Promise<void>
  /** Notifications also show, with sound and badge, while the app is in front. */
  showInForeground(): void
  onTap(listener: (data: PushData) => void): () => void
  /** The notification whose tap started the app. */
  launchTap(): Promise<PushData | null>
  /** A notification that arrives while the app runs. */
  onReceive(listener: (data: PushData) => void): () => void
}
