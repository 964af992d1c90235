import { keyPageFailure } from '../../../workers/failures'
import { humanError } from '../../ui/humanError'
import { CODES, type Failure } from '../protocol'
import { refusal } from './signingQueue'

/** What a page learns of a failure: a node's own words, and ours in the language of the user. */
export function failureFor(error: unknown): Failure {
  // Pages of most chains get no code, and know a refusal by its words.
  if (keyPageFailure(error).code === 'NOT_CONFIRMED') return failureFor(refusal())
  const { message, code, data } = Object(error) as Partial<Failure>
  const isOurs = !message || /[\u4e00-\u9fff]/.test(message)
  return {
    message: isOurs ? humanError(error) : message,
    code: typeof code === 'number' ? code : CODES.failed,
    data,
  }
}
