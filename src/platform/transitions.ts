import { Platform } from 'react-native'
import { wait } from './durations'
import { serialQueue } from './serialQueue'

/** Longer than iPhones need to slide in or out a modal, a picker or a share sheet. */
export const SLIDE_MS = 600

/** The tap that opens a picker may also close a modal. After this time, React has started to close it. */
const RENDER_MS = 50

const queue = serialQueue()

/**
 * Opens or closes something that slides over the app. While it moves, iOS ignores anything else that
 * opens, and a modal that closes stays on the screen, empty: each one waits for those before it.
 * Returns false if `start` did not report the end of its animation in time.
 */
export async function runTransition(start: (onEnd: () => void) => void, maxMs = SLIDE_MS) {
  if (Platform.OS !== 'ios') {
    start(() => {})
    return true
  }
  return queue(() => {
    const ended = new Promise<boolean>((resolve) => start(() => resolve(true)))
    return Promise.race([ended, wait(maxMs).then(() => false)])
  })
}

/** Opens a picker or share sheet of the system. Its result comes once it has slid away. */
export async function showSystemSheet<Result>(open: () => Promise<Result>): Promise<Result> {
  if (Platform.OS !== 'ios') return open()
  await wait(RENDER_MS)
  try {
    return await new Promise<Result>((resolve, reject) => {
      void runTransition(() => open().then(resolve, reject))
    })
  } finally {
    await runTransition(() => {})
  }
}
