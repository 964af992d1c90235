import { ApiError } from '../../../api/ApiError'

/** Media could not be added to the library. `errKey` is the key of the message for the user. */
export class MediaFlowError extends Error {
  constructor(readonly errKey: string) {
    super(errKey)
  }
}

const GENERIC = 'live.media.err.generic'

export const errKeyOf = (error: unknown, fallback = GENERIC): string =>
  (error instanceof ApiError || error instanceof MediaFlowError ? error.errKey : '') || fallback

/** Converts an error of the service. Use it in `catch`. */
export function refuse(fallback?: string) {
  return (error: unknown): never => {
    throw new MediaFlowError(errKeyOf(error, fallback))
  }
}
