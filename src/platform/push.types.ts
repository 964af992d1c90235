export type PushPermission = 'granted' | 'denied' | 'undetermined'

/** The data that the service attached to a notification. */
export type PushData = Record<string, unknown>

export type Push = {
  /** False on emulators, which get no notifications. */
  isRealDevice: boolean
  /** Creates or renames the app's notification channel on Android. */
  nameChannel(name: string): Promise<void>
  permission(): Promise<PushPermission>
  requestPermission(): Promise<PushPermission>
  /** Returns the device token of the push service. */
  token(projectId: string): Promise<string | null>
  /** Removes all notifications and unregisters the device until `token` is called again. */
  cancel(): Promise<void>
  /** Displays notifications with sound and badge even while the app is in the foreground. */
  showInForeground(): void
  onTap(listener: (data: PushData) => void): () => void
  /** Returns the notification that started the app. */
  launchTap(): Promise<PushData | null>
  /** Subscribes to notifications that arrive while the app runs. */
  onReceive(listener: (data: PushData) => void): () => void
}
