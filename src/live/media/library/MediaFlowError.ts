import { ApiError } from '../../../api/ApiError'

/** Why something could not be added to the library. `errKey` names the sentence for the user. */
export class MediaFlowError extends Error {
  constructor(readonly errKey: string) {
    super(errKey)
  }
}

const GENERIC = 'live.media.err.generic'

export const errKeyOf = (error: unknown, fallback = GENERIC): string =>
  (error instanceof ApiError || error instanceof MediaFlowError ? error.errKey : '') || fallback

/** For `catch`: passes a refusal of the service on as the flow's own error. */
export function refuse(fallback?: string) {
  return (error: unknown): never => {
    throw new MediaFlowError(errKeyOf(error, fallback))
  }
}
