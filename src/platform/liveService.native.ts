import { requireOptionalNativeModule } from 'expo'
import { AppRegistry } from 'react-native'
import type { LiveService } from './liveService.types'

const NAME = 'vx-live-keepalive'

/** The app's own module, for Android alone: iPhones go on by themselves while there is sound. */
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

export const liveService: LiveService | null = module && {
  start({ title, text, channelName, mic }) {
    isWanted = true
    return module.start(title, text, channelName, mic)
  },
  stop() {
    isWanted = false
    endTask()
    module.stop()
  },
}
