import type { AppStateStatus } from 'react-native'
import { withOpenPrompt } from '../../ui/openPrompt'

/** The system reports the app as active with a short delay after its prompt has closed. */
const GRACE_MS = 1_500

let openPrompts = 0
let lastPromptEnded = 0

/** Runs a system prompt. Meanwhile the privacy cover and the app lock ignore the loss of focus. */
export async function runSysAuth<Result>(task: () => Promise<Result>): Promise<Result> {
  openPrompts += 1
  try {
    return await withOpenPrompt(task)
  } finally {
    openPrompts -= 1
    lastPromptEnded = Date.now()
  }
}

/**
 * Returns whether a prompt caused the loss of focus. Only an open prompt puts the whole app in the
 * background.
 */
export const isSysAuthActive = (state: AppStateStatus) =>
  openPrompts > 0 || (state !== 'background' && Date.now() - lastPromptEnded < GRACE_MS)
