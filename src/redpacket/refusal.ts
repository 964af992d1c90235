import { localizeMsg } from '../ui/humanError'

/** Nothing was signed, for a reason that the user reads as it is. */
export const refusal = (text: string) =>
  Object.assign(new Error(localizeMsg(text)), { code: 'SIGNING_REFUSED' })
