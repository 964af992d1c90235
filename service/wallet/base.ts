import type { FastifyRequest } from 'fastify'
import type { Service, StoredWallet } from '../context'
import { ServiceError } from '../errors'
import { id, maybe } from '../fields'

export const BASE = '/api/consumer/v1/consumer'

/** Query of requests about one wallet. */
export const ofWallet = { walletId: maybe(id) }

/** Returns the requested wallet, or the account's first one, or null. */
export function askedWallet(
  service: Service,
  request: Pick<FastifyRequest, 'headers'> & { query: { walletId?: number } },
): StoredWallet | null {
  const { userId } = service.accounts.session(request)
  const wallets = service.wallets.of(userId)
  const { walletId } = request.query
  if (!walletId) return wallets[0] ?? null
  const wallet = wallets.find((candidate) => candidate.id === walletId)
  if (!wallet) throw new ServiceError(404, '钱包不存在', 'NO_WALLET')
  return wallet
}

/** EVM addresses and hashes ignore case, all others are case-sensitive. */
export const comparable = (text: string) => (/^0x/i.test(text) ? text.toLowerCase() : text)

export function addressesOf(wallet: Pick<StoredWallet, 'addresses' | 'addressList'>): Set<string> {
  const listed = wallet.addressList.map((entry) => entry.address)
  return new Set([...Object.values(wallet.addresses), ...listed].map(comparable))
}
