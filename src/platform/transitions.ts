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
    // The animation begins after React has rendered, which blocks the first timer on slow phones.
    const timeout = wait(RENDER_MS).then(() => wait(maxMs))
    return Promise.race([ended, timeout.then(() => false)])
  })
}

let isOpening = false
let openSheet: Promise<unknown> = Promise.resolve()

/**
 * Opens a picker or share sheet of the system. Its result comes once it has slid away. The second tap of a
 * double tap returns `canceled`, because it would open another sheet above the first.
 */
export async function showSystemSheet<Result>(
  open: () => Promise<Result>,
  canceled: Result,
): Promise<Result> {
  if (Platform.OS !== 'ios') return open()
  if (isOpening) return canceled
  isOpening = true
  const result = present(open)
  openSheet = result.catch(() => {})
  return result
}

async function present<Result>(open: () => Promise<Result>): Promise<Result> {
  await wait(RENDER_MS)
  try {
    return await new Promise<Result>((resolve, reject) => {
      void runTransition(() => open().then(resolve, reject)).then(() => {
        isOpening = false
      })
    })
  } finally {
    await runTransition(() => {})
  }
}

/**
 * Resolves when the user has closed the picker or share sheet. If a link or notification opened a screen
 * before, the modal below the sheet would close and stay on the screen, empty.
 */
export const whenSheetClosed = () => openSheet
