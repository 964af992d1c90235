import type { Service } from '../context'
import { vaultAddress as packetVault } from '../redpacket/packets/vault'
import { vaultAddress as exchangeVault } from '../trade/exchange/vault'
import type { Description } from './description'

/**
 * Who an address is to a user: one of their own wallets, a contact, or the place where the service
 * keeps their money, as a Chinese source text. Nothing for a stranger.
 */
export function knownName(service: Service, userId: number, address: string): string | undefined {
  if (!address) return undefined
  if (address === exchangeVault) return '合约账户'
  if (address === packetVault) return '红包'
  const own = service.wallets.holding(address).find((wallet) => wallet.userId === userId)
  const contact = service.db
    .prepare('select name from contacts where user_id = ? and address = ? collate nocase')
    .get(userId, address) as { name: string } | undefined
  return own?.label || contact?.name
}

/** Who is on the other side of a transaction. */
export const peerName = (
  service: Service,
  userId: number,
  row: Pick<Description, 'direction' | 'from_address' | 'to_address'>,
) => knownName(service, userId, row.direction === 'in' ? row.from_address : row.to_address)
