import { ApiError } from '../../api/ApiError'
import { wait } from '../../platform/durations'
import { isUnanswered } from './request'
import { osdexActiveAddr } from './session'

/** The exchange needs a moment until its lists show what it did. */
const PAUSES_MS = [0, 1500, 3000, 5000]

/** Reads the exchange's lists until they show something; undefined when they don't for a while. */
export async function pollFor<Found>(
  find: () => Promise<Found | undefined>,
): Promise<Found | undefined> {
  const address = osdexActiveAddr()
  let failure: unknown
  for (const pause of PAUSES_MS) {
    await wait(pause)
    try {
      const found = await find()
      if (osdexActiveAddr() !== address) throw new Error('These are the lists of another wallet')
      if (found !== undefined) return found
      failure = undefined
    } catch (error) {
      failure = error
    }
  }
  if (failure) throw failure
  return undefined
}

/**
 * Has the exchange do something. When the answer is lost, its lists tell what became of it: `find`
 * reads them. A failure without an answer means that nobody knows.
 */
export async function settle<Answer>(
  send: () => Promise<Answer>,
  find: () => Promise<Answer | undefined>,
): Promise<Answer> {
  try {
    return await send()
  } catch (error) {
    if (!isUnanswered(error)) throw error
    const found = await pollFor(find).catch(() => {
      throw error
    })
    if (found === undefined) throw new ApiError('交易所没有收到这个请求,请重试', 408)
    return found
  }
}
