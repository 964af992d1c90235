/*
 * Turns the loose data of a notification into a typed navigation target. The kinds are tried in
 * order, and one that lacks the field it needs falls through to the transaction check at the end,
 * which ignores the kind.
 */
import { tokenDetailTarget } from '../../chains/tokenKeys'
import type { Target } from '../../navigation/navigationRef'

/** The data of a notification. Any field may be missing. */
export type PushPayload = Record<string, unknown>

/** Returns the screen that a tapped notification opens, or null. */
export function tapTarget(payload: PushPayload): Target | null {
  // Makes a missing field '' and everything else a string, so 12 and '12' count as the same id.
  const text = (key: string) => {
    const value = payload[key]
    return value === undefined || value === null ? '' : String(value)
  }
  const kind = text('kind')
  // A missing id becomes 0 and a malformed one NaN. Both are falsy, so the checks below reject
  // them.
  const postId = Number(text('postId'))
  const convId = Number(text('convId'))

  if (kind === 'social_follow' && text('handle')) {
    return { route: 'Profile', params: { handle: text('handle') } }
  }
  if (/^social_(like|comment|repost|official)$/.test(kind) && postId) {
    return { route: 'PostDetail', params: { id: postId } }
  }
  if (kind === 'im_message' && convId) return { route: 'ChatRoom', params: { convId } }
  if (kind === 'im_friend_request') return { route: 'FriendRequests' }
  if (kind === 'im_friend_accepted') return { route: 'ConversationList' }
  if (kind === 'im_join_request' && convId) return { route: 'GroupInfo', params: { convId } }
  if (kind === 'social_alert') {
    // Without a usable token, the list of alerts opens instead.
    const token = tokenDetailTarget(text('tokenKey'), text('symbol'))
    return token ? { route: 'TokenDetail', params: token } : { route: 'Alerts' }
  }
  if (kind === 'live' && text('code')) {
    return { route: 'LiveRoom', params: { code: text('code') } }
  }
  if (kind === 'live_schedule') return { route: 'LiveHall' }

  const hash = text('txHash') || text('hash')
  // A transaction can't be looked up without both its chain and its hash.
  if (!text('chain') || !hash) return null
  return {
    route: 'TxDetail',
    params: {
      tx: {
        chain: text('chain'),
        hash,
        direction: payload.direction === 'out' ? 'out' : 'in',
        status: 'confirmed',
        symbol: text('symbol') || undefined,
        amount: text('amount') || undefined,
        ts: 0,
      },
    },
  }
}
