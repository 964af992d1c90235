import { keyPageFailure } from '../../../workers/failures'
import { humanError } from '../../ui/humanError'
import { CODES, type Failure } from '../protocol'

/** What a page learns of a failure: a node's own words, and ours in the language of the user. */
export function failureFor(error: unknown): Failure {
  const { message, code, data } = Object(error) as Partial<Failure>
  const isOurs = !message || /[\u4e00-\u9fff]/.test(message)
  const isRefusal = keyPageFailure(error).code === 'NOT_CONFIRMED'
  return {
    message: isOurs ? humanError(error) : message,
    code: isRefusal ? CODES.refused : typeof code === 'number' ? code : CODES.failed,
    data,
  }
}
