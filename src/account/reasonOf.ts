import { ApiError } from '../api/ApiError'
import { humanError, localizeMsg } from '../ui/humanError'

/** Why the service refused, as it says it; any other failure in the app's own words. */
export const reasonOf = (err: unknown) =>
  err instanceof ApiError ? localizeMsg(err.message) : humanError(err)
