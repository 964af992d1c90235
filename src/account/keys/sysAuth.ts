import type { AppStateStatus } from 'react-native'
import { withOpenPrompt } from '../../ui/openPrompt'

/** The system reports the app as active again only a moment after its prompt has closed. */
const GRACE_MS = 1_500

let openPrompts = 0
let lastPromptEnded = 0

/** Runs one system prompt, so that the privacy cover and the app lock ignore the focus it takes. */
export async function runSysAuth<Result>(task: () => Promise<Result>): Promise<Result> {
  openPrompts += 1
  try {
    return await withOpenPrompt(task)
  } finally {
    openPrompts -= 1
    lastPromptEnded = Date.now()
  }
}

/** Whether a prompt took the focus. Only an open one puts the whole app into the background. */
export const isSysAuthActive = (state: AppStateStatus) =>
  openPrompts > 0 || (state !== 'background' && Date.now() - lastPromptEnded < GRACE_MS)
