/*
 * Wraps the system's notifications: permission, token, display and taps. A tap can arrive through
 * the listener or as the last response that launchTap reads. Both pass through isNew, which
 * compares the tap with the last one in memory and in storage, so that it is followed once.
 */
import AsyncStorage from '@react-native-async-storage/async-storage'
import * as Device from 'expo-device'
import * as Notifications from 'expo-notifications'
import type { Push, PushPermission } from './push.types'

const permissionOf = (answer: Notifications.NotificationPermissionsStatus): PushPermission => {
  if (answer.granted) return 'granted'
  return answer.status === 'undetermined' ? 'undetermined' : 'denied'
}

/**
 * A notification without data gives an empty object, so null from launchTap means that there is no
 * new tap.
 */
const dataOf = (notification: Notifications.Notification) => notification.request.content.data ?? {}

const FOLLOWED = 'vx_push_followed'
let lastTapId: string | null = null

/** The system reports the tap that started the app several times, even at later starts. */
async function isNew({ notification }: Notifications.NotificationResponse): Promise<boolean> {
  // With the date in it, a later notification that reuses an identifier still counts as new.
  const id = `${notification.request.identifier} ${notification.date}`
  if (id === lastTapId) return false
  // Set before the first await: when the listener and launchTap get the same tap at once, the
  // second call already ends above.
  lastTapId = id
  // A failed read gives null, so the tap counts as new rather than being lost.
  const previousId = await AsyncStorage.getItem(FOLLOWED).catch(() => null)
  await AsyncStorage.setItem(FOLLOWED, id).catch(() => {})
  return id !== previousId
}

export const push: Push = {
  isRealDevice: Device.isDevice,

  async nameChannel(name) {
    await Notifications.setNotificationChannelAsync('default', {
      name,
      importance: Notifications.AndroidImportance.HIGH,
      sound: 'default',
    })
  },

  permission: async () => permissionOf(await Notifications.getPermissionsAsync()),
  requestPermission: async () => permissionOf(await Notifications.requestPermissionsAsync()),

  async token(projectId) {
    const { data } = await Notifications.getExpoPushTokenAsync({ projectId })
    return data || null
  },

  async cancel() {
    await Notifications.dismissAllNotificationsAsync().catch(() => {}) // Unregistering below is more important.
    // A failure here reaches the caller, unlike one in the step before.
    await Notifications.unregisterForNotificationsAsync()
  },

  showInForeground() {
    Notifications.setNotificationHandler({
      handleNotification: async () => ({
        shouldShowBanner: true,
        shouldShowList: true,
        shouldPlaySound: true,
        shouldSetBadge: true,
      }),
    })
  },

  onTap(listener) {
    const subscription = Notifications.addNotificationResponseReceivedListener(async (response) => {
      if (await isNew(response)) listener(dataOf(response.notification))
    })
    return () => subscription.remove()
  },

  async launchTap() {
    const response = await Notifications.getLastNotificationResponseAsync()
    return response && (await isNew(response)) ? dataOf(response.notification) : null
  },

  onReceive(listener) {
    const subscription = Notifications.addNotificationReceivedListener((notification) =>
      listener(dataOf(notification)),
    )
    return () => subscription.remove()
  },
}
