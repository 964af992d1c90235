import { beforeSignOut } from '../../account/beforeSignOut'
import { whenCanInterrupt } from '../../account/useCanInterrupt'
import { Push } from '../../api/account'
import { translated, useI18n } from '../../i18n/i18n'
import { navigationRef, openTarget } from '../../navigation/navigationRef'
import { feedTickled } from '../../platform/feedTickle'
import { push } from '../../platform/push'
import { pushProjectId } from '../../platform/settings'
import { whenSheetClosed } from '../../platform/transitions'
import { type PushPayload, tapTarget } from './tapTarget'

push.showInForeground()
push.onReceive(feedTickled)
// If the service can't be reached, it would continue to send the user's notifications to this phone.
beforeSignOut(push.cancel)

/** Registers this device for push notifications, if the user allows them. */
export async function registerPushAsync() {
  if (!push.isRealDevice) return
  await push.nameChannel(translated('交易通知')).catch(() => {}) // The channel keeps its old name.
  try {
    const permission = await push.permission()
    if (permission !== 'granted' && (await push.requestPermission()) !== 'granted') return
    const token = await push.token(pushProjectId)
    if (token) await Push.registerDevice(token, 'android', useI18n.getState().lang)
  } catch {
    // Signing in or changing the language tries again.
  }
}

function follow(payload: PushPayload) {
  if (navigationRef.isReady()) {
    const target = tapTarget(payload)
    if (target) void whenSheetClosed().then(() => whenCanInterrupt(() => openTarget(target)))
    return
  }
  const stop = navigationRef.addListener('ready', () => {
    stop()
    follow(payload)
  })
}

let listening = false

export async function initPushTapHandler() {
  if (!listening) push.onTap(follow)
  listening = true
  const launch = await push.launchTap().catch(() => null)
  if (launch) follow(launch)
}
