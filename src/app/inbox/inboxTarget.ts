/*
 * Maps an inbox entry to the place it opens. The checks run from security through social and
 * transactions to the rest, so an earlier group wins when box and kind disagree. Transactions
 * build their target in a shared helper that returns null when data is lacking, and each caller
 * has its own fallback.
 */
import type { InboxItem } from '../../api/account'
import { tokenDetailTarget } from '../../chains/tokenKeys'
import type { Target } from '../../navigation/navigationRef'
import { toTxRecord } from '../../wallet/records/txRecords'

const isWeb = (url: string) => /^https?:\/\//.test(url)

function transaction(
  item: InboxItem,
  hash: string | undefined,
  direction: 'in' | 'out',
): Target | null {
  const { chain, symbol, amount, tx: listed, walletId, walletName } = item.data ?? {}
  // A record that came with the entry takes precedence over the hash and direction passed in.
  if (listed) {
    return { route: 'TxDetail', params: { tx: { ...toTxRecord(listed), walletId, walletName } } }
  }
  if (!chain || !hash) return null
  const tx = { chain, hash, direction, status: 'confirmed' as const, symbol, amount, ts: 0 }
  return { route: 'TxDetail', params: { tx: { ...tx, amount: amount?.toString() } } }
}

/** Returns the screen or link that opens for an inbox entry, or null. */
export function inboxTarget(item: InboxItem): Target | { link: string } | null {
  const { box, kind } = item
  const data = item.data ?? {}
  const url = item.link_url ?? ''

  if (box === 'security' || kind.startsWith('security.')) {
    return (
      transaction(item, data.txHash, 'out') ?? { route: 'Settings', params: { sub: 'devices' } }
    )
  }
  if (box === 'social' || kind.startsWith('social_')) {
    // 'post:42' gives '42', which Number turns into 42 below. A postId in data comes first.
    const postId = data.postId ?? url.match(/^post:(\d+)/)?.[1]
    const handle = data.handle || url.match(/^profile:([\w.-]+)/)?.[1]
    if (postId) return { route: 'PostDetail', params: { id: Number(postId) } }
    if (handle) return { route: 'Profile', params: { handle } }
    const token = tokenDetailTarget(data.tokenKey, data.symbol)
    if (token) return { route: 'TokenDetail', params: token }
    return kind === 'social_alert' ? { route: 'Alerts' } : null
  }
  // The dot after airdrop matters: without a hash or web link, 'airdrop.sent' ends up in History,
  // while plain 'airdrop' outside the tx box passes on to the Airdrop screen.
  if (box === 'tx' || /^(tx|hongbao|airdrop\.)/.test(kind)) {
    const hash = data.txHash || url.match(/^(?:0x)?[0-9a-f]{40,}$/i)?.[0]
    const sent = kind === 'tx.outflow' || kind === 'tx.broadcast'
    const found = transaction(item, hash, data.direction ?? (sent ? 'out' : 'in'))
    if (found) return found
    return isWeb(url) ? { route: 'DAppBrowser', params: { url } } : { route: 'History' }
  }
  if (kind === 'airdrop') return { route: 'Airdrop' }
  if (isWeb(url)) return { route: 'DAppBrowser', params: { url } }
  // Other schemes, such as 'javascript:', open nothing.
  return url.startsWith('zelvian://') ? { link: url } : null
}
