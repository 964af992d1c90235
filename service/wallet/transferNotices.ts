import { cutAmount } from '../../src/format/amounts'
import { shortAddress } from '../../src/format/shortAddress'
import { bitcoinChainOf } from '../chains/bitcoin/bitcoin'
import type { Movement, Service, StoredWallet } from '../context'
import type { DevSettings } from '../dev/settings'
import { vaultAddress as packetVault } from '../redpacket/packets/vault'
import { orderAt } from '../trade/swap/transfers'
import { addressesOf, comparable } from './base'
import { type Description, describeTransaction } from './description'
import { knownNames, peerName, placeAt } from './names'
import type { Notice, Notices } from './notices'
import { keyOf } from './transactions'

type Told = Pick<Notice, 'title' | 'body'>

/** Texts about a transfer, for accounts with one wallet and with several. */
const TITLES = {
  failed: ['转账失败:{amount} {symbol}', '从{wallet}转出 {amount} {symbol} 失败'],
  swap: [
    '用 {amount} {symbol} 换得 {toAmount} {toSymbol}',
    '在{wallet}用 {amount} {symbol} 换得 {toAmount} {toSymbol}',
  ],
  bridge: [
    '跨链用 {amount} {symbol} 换得 {toAmount} {toSymbol}',
    '在{wallet}跨链用 {amount} {symbol} 换得 {toAmount} {toSymbol}',
  ],
  in: ['收到 {amount} {symbol}', '{wallet}收到 {amount} {symbol}'],
  out: ['已转出 {amount} {symbol}', '从{wallet}转出 {amount} {symbol}'],
} as const

function kindOf({ category, direction, status }: Description): keyof typeof TITLES {
  if (status === 'failed') return 'failed'
  if (category === 'swap' || category === 'bridge') return category
  return direction === 'in' ? 'in' : 'out'
}

/** Texts about the service's payouts, by the beginning of their reason. */
const PAYOUT_TEXTS: Record<string, string> = {
  swap: '你换得的币已到账',
  'swap back': '买到的币没能到账。卖出的币扣除费用后,已退回付款钱包。',
  campaign: '来自红包活动',
  season: '来自空投活动',
  live: '来自直播间的红包',
  exchange: '来自你的合约账户',
}

/** Transfers to the service: the money still belongs to the user or was promised to others. */
const DEPOSIT_TEXTS = {
  合约账户: '存入你的合约账户',
  红包: '放进红包',
  'Gas 费包': '充入你的 Gas 费包',
}

function bodyOf(service: Service, row: Description): string | undefined {
  const { category, direction, to_address: to, from_address: from, tx_hash: hash } = row
  if (category === 'swap' || category === 'bridge') return undefined
  if (direction === 'in') {
    const [reason = ''] = /^(swap back|\w+)/.exec(service.payouts.reasonOf(hash) ?? '') ?? []
    if (from === packetVault) return PAYOUT_TEXTS[reason] ?? '来自你的红包'
    return PAYOUT_TEXTS[reason] ?? (from ? '来自 {from}' : undefined)
  }
  // Compares the address, because a contact can have the same name.
  const place = to && placeAt(service, to)
  return place ? DEPOSIT_TEXTS[place] : '发往 {to}'
}

const shownSymbol = (symbol: string | null) => (symbol === 'MATIC' ? 'POL' : (symbol ?? ''))

/** Shows 8 decimals, but more for tiny amounts. */
const readableAmount = (amount: string) => {
  const short = cutAmount(amount, 8)
  return Number(short) > 0 ? short : amount
}

/** Funds new wallets, and notifies users about transfers. */
export function transferNotices(service: Service, settings: DevSettings, news: Notices) {
  const { chains, wallets, db } = service

  const hasAdded = (userId: number, { chain, token_address = '' }: Description) =>
    service.db.row`select 1 from custom_tokens where user_id = ${userId} and chain = ${chain}
      and address = ${comparable(token_address)}` !== undefined

  /** Whether the user's app has recorded the payment, before or after the chain. */
  const isOwnDoing = (userId: number, { chain, tx_hash: hash }: Description) =>
    db.row`select 1 from recorded_transactions where user_id = ${userId}
      and key = ${keyOf(chain, hash)}` !== undefined

  function notify(wallet: StoredWallet, movements: Movement[]) {
    const { id: walletId, userId, label } = wallet
    const ownAddresses = addressesOf(wallet)
    const isOwn = (address: string) => ownAddresses.has(comparable(address))
    const seen = movements
      .filter(({ from, to }) => isOwn(from) || isOwn(to))
      .map((movement) => {
        const { chain, from, to } = movement
        return chain === 'BTC'
          ? { ...movement, chain: bitcoinChainOf(isOwn(from) ? from : to) }
          : movement
      })
    // The swap service may forward the sold coins.
    const order = movements.map(({ to }) => orderAt(service, to)).find(Boolean)
    const row = describeTransaction(seen, ownAddresses, order)
    const isIncoming = row.direction === 'in'
    // No notification about unknown tokens: scammers send them to everybody, with an advertisement
    // as the name.
    const isSpam = isIncoming && row.token_verified === false && !hasAdded(userId, row)
    const isNews = row.category !== 'contract' && Number(row.amount_raw) > 0 && !isSpam
    if (!isNews || (isIncoming && row.status === 'failed')) return

    const notice: Told = {
      title: TITLES[kindOf(row)][wallets.of(userId).length > 1 ? 1 : 0],
      body: bodyOf(service, row),
    }
    const nameOf = knownNames(service, userId)
    const kind = isIncoming ? 'tx.inflow' : 'tx.outflow'
    const linkUrl = row.status === 'failed' ? undefined : comparable(row.tx_hash)
    news.add(userId, {
      ...notice,
      box: 'tx',
      kind,
      linkUrl,
      values: {
        wallet: label,
        amount: readableAmount(row.amount_raw),
        symbol: shownSymbol(row.token_symbol),
        toAmount: readableAmount(row.to_amount_raw ?? '0'),
        toSymbol: shownSymbol(row.to_token_symbol),
        from: nameOf(row.from_address) ?? shortAddress(row.from_address),
        to: nameOf(row.to_address) ?? shortAddress(row.to_address),
      },
      // Contains the whole record, so that the page shows the same as the history.
      data: {
        chain: row.chain,
        txHash: row.tx_hash,
        symbol: row.token_symbol,
        amount: row.amount_raw,
        direction: row.direction,
        walletId,
        walletName: label,
        tx: { ...row, peer_name: peerName(service, nameOf, row) },
      },
    })
    if (linkUrl && isOwnDoing(userId, row)) news.settle(userId, kind, linkUrl)
  }

  // Skips transfers from before the wallet was added.
  chains.processFinished('notices', (movements) => {
    const addresses = new Set(movements.flatMap(({ from, to }) => [from, to]))
    const touched = new Map(
      [...addresses].flatMap((address) =>
        wallets.withAddress(address).map((wallet) => [wallet.id, wallet] as const),
      ),
    )
    for (const wallet of touched.values()) notify(wallet, movements)
  })

  wallets.onChange((wallet) => {
    if (settings.get('emptyWallets')) return
    chains
      .addStarterBalances(wallet)
      .catch((error) => console.error('Could not add the starter balance of a wallet:', error))
  })
}
