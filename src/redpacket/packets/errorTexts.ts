import { humanError } from '../../ui/humanError'
import { refusals } from './refusals'

const TEXTS = new Map(Object.entries(refusals))

type Failure = { errKey?: unknown; message?: unknown }

/** The key of a refusal without its common start, as in "needJoin"; empty for any other failure. */
export const rpErrKey = (error: unknown): string =>
  /^rp\.err\.(.+)$/.exec(String((error as Failure | null)?.errKey ?? ''))?.[1] ?? ''

/** One sentence for whatever the red-packet service failed with. */
export function rpErrText(error: unknown, t: (text: string) => string): string {
  const known = TEXTS.get(rpErrKey(error))
  if (known) return t(known)
  // The service's own Chinese messages are meant for users.
  const { message } = Object(error) as Failure
  if (typeof message === 'string' && /[\u4E00-\u9FFF]/.test(message)) return t(message)
  return t('操作失败,请稍后重试')
}

/** The same where the wallet takes part, which fails in its own words. */
export const paymentErrText = (error: unknown, t: (text: string) => string): string =>
  rpErrKey(error) ? rpErrText(error, t) : humanError(error)
