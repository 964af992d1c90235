import { keyPageFailure } from '../../../workers/failures'
import { humanError } from '../../ui/humanError'
import { CODES, type Failure } from '../protocol'
import { refusal } from './signingQueue'

/** Converts an error for the site. Keeps messages of nodes, and translates our own. */
export function failureFor(error: unknown): Failure {
  // Sites on most chains recognize a rejection only by its message.
  if (keyPageFailure(error).code === 'NOT_CONFIRMED') return failureFor(refusal())
  const { message, code, data } = Object(error) as Partial<Failure>
  const isOurs = !message || /[\u4e00-\u9fff]/.test(message)
  return {
    message: isOurs ? humanError(error) : message,
    code: typeof code === 'number' ? code : CODES.failed,
    data,
  }
}
