import { randomInt } from 'node:crypto'
import type { SocialPrivacy } from '../context'
import { ServiceError } from '../errors'

const PRIVACY = {
  dm: ['all', 'following', 'friends', 'off'],
  pnl: ['pct', 'amount', 'hidden'],
  holdings: ['none', 'who', 'amount'],
} as const

export const newHandle = () => `user${randomInt(1e9).toString().padStart(9, '0')}`

/** Free text from a request; empty text is none. */
function words(value: unknown, limit: number): string | null | undefined {
  if (value === undefined || value === null) return value
  if (typeof value !== 'string' || value.length > limit) {
    throw new ServiceError(400, '请求参数有误', 'BAD_PROFILE')
  }
  return value.trim() || null
}

/** What a user wants changed; fields that are left out stay as they are. */
export function readProfileChanges(body: unknown) {
  const fields = (body ?? {}) as Record<string, unknown>
  const handle = words(fields.handle, 100)?.toLowerCase()
  if (handle !== undefined && !/^[a-z0-9_]{3,32}$/.test(handle)) {
    throw new ServiceError(400, '用户名只能用小写字母、数字、下划线,3–32 位', 'BAD_HANDLE')
  }
  const privacy: Partial<SocialPrivacy> = {}
  const asked = (fields.privacy ?? {}) as Record<string, unknown>
  for (const [field, choices] of Object.entries(PRIVACY)) {
    const choice = choices.find((candidate) => candidate === asked[field])
    if (choice) Object.assign(privacy, { [field]: choice })
  }
  return {
    handle,
    displayName: words(fields.displayName, 40),
    bio: words(fields.bio, 160),
    avatarUrl: words(fields.avatarUrl, 500),
    showAddress: typeof fields.showAddress === 'boolean' ? fields.showAddress : undefined,
    privacy,
  }
}
