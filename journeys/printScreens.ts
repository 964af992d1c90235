/*
 * Logs the name of each failed test together with what the screens show.
 */
import { afterEach } from 'vitest'
import { readScreens } from './harness'

afterEach(async ({ task }) => {
  if (task.result?.state === 'fail') console.log(`${task.name} failed with ${await readScreens()}`)
})
