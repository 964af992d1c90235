import type { FastifyRequest } from 'fastify'
import type { Service } from '../context'
import { ServiceError } from '../errors'

const REASONS = ['spam', 'scam', 'abuse', 'illegal', 'other']

/** Keeps what a user reports; a reported post no longer shows in his feed. */
export function report({ db, accounts }: Service, request: FastifyRequest, targets: string[]) {
  const { userId } = accounts.session(request)
  const { targetType, targetId, reason } = (request.body ?? {}) as Record<string, unknown>
  const type = targets.find((target) => target === targetType)
  if (!type || !Number(targetId) || !REASONS.includes(String(reason))) {
    throw new ServiceError(400, '请求参数有误', 'BAD_REPORT')
  }
  db.prepare('insert or ignore into social_reports values (null, ?, ?, ?, ?, ?)').run(
    userId,
    type,
    Number(targetId),
    String(reason),
    Date.now(),
  )
  return { ok: true }
}
