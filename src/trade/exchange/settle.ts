import { ApiError } from '../../api/ApiError'
import { wait } from '../../platform/durations'
import { isResponseLost } from './request'
import { osdexActiveAddr } from './session'

/** The exchange updates its lists with a delay. */
const PAUSES_MS = [0, 1500, 3000, 5000]

/** Polls the exchange's lists until `find` returns something. Returns undefined after a timeout. */
export async function pollFor<Found>(
  find: () => Promise<Found | undefined>,
): Promise<Found | undefined> {
  const address = osdexActiveAddr()
  let failure: unknown
  for (const pause of PAUSES_MS) {
    await wait(pause)
    try {
      const found = await find()
      if (osdexActiveAddr() !== address)
        throw new Error('The wallet changed while waiting for the lists')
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
 * Sends a request that changes something. If the response is lost, `find` looks for the result in the lists.
 * If that fails too, the outcome is unknown.
 */
export async function settle<Answer>(
  send: () => Promise<Answer>,
  find: () => Promise<Answer | undefined>,
): Promise<Answer> {
  try {
    return await send()
  } catch (error) {
    if (!isResponseLost(error)) throw error
    const found = await pollFor(find).catch(() => {
      throw error
    })
    if (found === undefined) throw new ApiError('交易所没有收到这个请求,请重试', 408)
    return found
  }
}
