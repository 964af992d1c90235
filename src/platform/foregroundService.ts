import { requireOptionalNativeModule } from 'expo'
import { AppRegistry } from 'react-native'

const NAME = 'vx-live-keepalive'

/** The native module in `modules/`. Only for Android: iOS and browsers keep running while they play sound. */
type KeepAlive = {
  start(title: string, text: string, channelName: string, mic: boolean): boolean
  stop(): void
}
const module = requireOptionalNativeModule<KeepAlive>(NAME)

let isWanted = false
let endTask = () => {}

// Android stops the timers of apps in the background, unless they have a headless task.
if (module) {
  AppRegistry.registerHeadlessTask(NAME, () => async () => {
    if (isWanted) await new Promise<void>((resolve) => (endTask = resolve))
  })
}

type Notice = { title: string; text: string; channelName: string; mic: boolean }

/** Keeps a live room's sound and connection while the app is in the background. Shows a notification. */
export const foregroundService = module && {
  /** Call it in the foreground. Returns whether the service runs. A second call changes the notification. */
  start({ title, text, channelName, mic }: Notice): boolean {
    isWanted = true
    return module.start(title, text, channelName, mic)
  },
  stop() {
    isWanted = false
    endTask()
    module.stop()
  },
}
