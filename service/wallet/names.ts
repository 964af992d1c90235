import type { Service } from '../context'
import { vaultAddress as packetVault } from '../redpacket/packets/vault'
import { vaultAddress as exchangeVault } from '../trade/exchange/vault'
import { comparable } from './base'
import { depositAddresses } from './depositAddresses'
import type { Description } from './description'

const gasDeposits = new Set(Object.values(depositAddresses).map(comparable))

/** Names of the service's payouts, by the first word of their reason. */
const PAYOUT_NAMES: Record<string, string> = {
  swap: '兑换',
  campaign: '红包',
  live: '红包',
  season: '空投',
  exchange: '合约账户',
}

/** Names of the addresses where the service holds money, as Chinese source texts. */
export function placeAt(service: Service, address: string) {
  if (address === exchangeVault) return '合约账户'
  if (address === packetVault || isCampaignAddress(service, address)) return '红包'
  return gasDeposits.has(comparable(address)) ? 'Gas 费包' : undefined
}

/** Returns the user's name for an address: a service address, an own wallet, or a contact. */
function knownName(service: Service, userId: number, address: string): string | undefined {
  if (!address) return undefined
  const place = placeAt(service, address)
  if (place) return place
  const ownWallet = service.wallets.withAddress(address).find((wallet) => wallet.userId === userId)
  const contact = service.db.row<{ name: string }>`select name from contacts
    where user_id = ${userId} and address = ${address} collate nocase`
  return ownWallet?.label || contact?.name
}

/** Like `knownName`, but cached, because lists repeat the same few addresses. */
export function knownNames(service: Service, userId: number) {
  const names = new Map<string, string | undefined>()
  return (address: string) => {
    if (!names.has(address)) names.set(address, knownName(service, userId, address))
    return names.get(address)
  }
}

/** Each red packet campaign has its own address. */
const isCampaignAddress = ({ db }: Service, address: string) =>
  db.row`select 1 from campaigns where pot = ${address}` !== undefined

/** Returns the other party of a transaction. */
export function peerName(
  service: Service,
  nameOf: ReturnType<typeof knownNames>,
  row: Pick<Description, 'direction' | 'from_address' | 'to_address' | 'tx_hash'>,
): string | undefined {
  if (row.direction === 'out') return nameOf(row.to_address)
  const [payer = ''] = service.payouts.reasonOf(row.tx_hash)?.split(' ') ?? []
  return PAYOUT_NAMES[payer] ?? nameOf(row.from_address)
}
