/*
 * Stalls a response on each phone at once, then checks that Retry reaches the server's real
 * answer.
 */
import { test } from 'vitest'
import { startPhones } from './startPhones'

const { world, phones } = startPhones()

test('a response that breaks off fails after its timeout, and Retry sends a new request', async () => {
  await Promise.all(
    phones.map(async (phone) => {
      phone.stalledPath = 'ABCD12'
      phone.start({ url: `${world.origin}/hongbao/ABCD12` })
      await phone.sees('Retry')
      // Cleared before the tap, so the new request isn't stalled too.
      phone.stalledPath = undefined
      await phone.tap('Retry')
      await phone.sees("This red packet doesn't exist or is no longer valid")
    }),
  )
})
