/*
 * Sends the editor's content through one of three calls: for a signal, a reposted post or a new
 * post. Reposts ignore the trade and the packet. Errors reach the caller.
 */
import { Radar, Social } from '../../api/social'
import type { AttachedTrade } from './attachment'
import type { ComposeParams } from './composeParams'

export type NewPost = { text: string; trade: AttachedTrade | null; redpacketId?: number }

/** Leaves out empty fields. */
export async function publish(
  post: NewPost,
  repost: ComposeParams['repost'],
  clientId: string,
): Promise<void> {
  // Blank text becomes empty, so a signal repost omits `take`.
  const text = post.text.trim()
  if (repost?.kind === 'signal') {
    const { symbol, tokenKey, quoteAuthor, quoteText } = repost.snapshot
    await Radar.repost(repost.id, {
      clientId,
      ...(text && { take: text }),
      ...(symbol && { symbol }),
      ...(tokenKey && { tokenKey }),
      ...(quoteAuthor && { quoteAuthor }),
      quoteText,
    })
  } else if (repost) {
    await Social.repost(repost.id, text, clientId)
  } else {
    // Without a trade all four fields are undefined and left out. A side other than 'buy' or
    // 'sell' is dropped too.
    const { tradeEventId, tokenKey, symbol, side } = post.trade ?? {}
    await Social.post({
      text,
      clientId,
      ...(tokenKey && { tokenKey }),
      ...(symbol && { symbol }),
      ...((side === 'buy' || side === 'sell') && { side }),
      ...(tradeEventId && { tradeEventId }),
      ...(post.redpacketId && { redpacketId: post.redpacketId }),
    })
  }
}
