import { requireOptionalNativeModule } from 'expo'
import { AppRegistry } from 'react-native'

const NAME = 'vx-live-keepalive'

/** The app's own module, for Android alone: iPhones and browsers go on by themselves while there is sound. */
type KeepAlive = {
  start(title: string, text: string, channelName: string, mic: boolean): boolean
  stop(): void
}
const module = requireOptionalNativeModule<KeepAlive>(NAME)

let isWanted = false
let endTask = () => {}

// Android stops the timers of an app that is not in front, unless it has such a task.
if (module) {
  AppRegistry.registerHeadlessTask(NAME, () => async () => {
    if (isWanted) await new Promise<void>((resolve) => (endTask = resolve))
  })
}

type Notice = { title: string; text: string; channelName: string; mic: boolean }

/** Keeps a live room's sound and connection going while another app is in front, under a notice. */
export const foregroundService = module && {
  /** Only while the app is in front. Answers whether it runs; a second call changes the notice. */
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
