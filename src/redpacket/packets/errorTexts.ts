import { humanError } from '../../ui/humanError'
import { refusals } from './refusals'

const TEXTS = new Map(Object.entries(refusals))

type Failure = { errKey?: unknown; message?: unknown }

/** Returns the key of a refusal without its prefix, such as "needJoin". Empty for other errors. */
export const rpErrKey = (error: unknown): string =>
  /^rp\.err\.(.+)$/.exec(String((error as Failure | null)?.errKey ?? ''))?.[1] ?? ''

/** Returns a message for the user for any error of the red-packet service. */
export function rpErrText(error: unknown, t: (text: string) => string): string {
  const text = TEXTS.get(rpErrKey(error))
  if (text) return t(text)
  // The service writes its Chinese messages for users.
  const { message } = Object(error) as Failure
  if (typeof message === 'string' && /[\u4E00-\u9FFF]/.test(message)) return t(message)
  return t('操作失败,请稍后重试')
}

/** Also handles errors of the wallet, which have their own messages. */
export const paymentErrText = (error: unknown, t: (text: string) => string): string =>
  rpErrKey(error) ? rpErrText(error, t) : humanError(error)
