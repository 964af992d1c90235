import type { Service } from '../context'
import { ServiceError } from '../errors'
import type { Notices } from '../wallet/notices'

/** Refusals that the owner's app never causes. */
const MISUSE_CODES = new Set<unknown>(['NOT_THE_DEVICE', 'BAD_BOX', 'NOT_ITS_KEY', 'PROOF_NEEDED'])

/** Warns the owner, at most once an hour, if somebody uses their session for a forbidden action. */
export function warnOfMisuse({ app, accounts, isWithinLimit }: Service, news: Notices) {
  app.addHook('onError', async (request, _reply, error) => {
    if (!(error instanceof ServiceError) || !MISUSE_CODES.has(error.code)) return
    const { userId } = accounts.session(request)
    if (!isWithinLimit('misuseWarnings', userId)) return
    news.add(userId, {
      box: 'security',
      kind: 'security.misuse',
      severity: 'alert',
      title: '有人可能在冒用你的登录',
      body: '有人用你的登录尝试了只有你本人才能做的操作,已被拒绝。如果不是你,请立即注销不认识的设备。',
    })
  })
}
