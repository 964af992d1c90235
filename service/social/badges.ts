import { isAddress } from 'viem'
import type { Service } from '../context'
import { chainOf } from '../trade/token/networks'
import { SOCIAL } from './people'
import { findKey } from './tokenKeys'

type Item = { chain?: unknown; contract?: unknown }

/** Tokens on the list are verified; of any other contract nobody knows what it is. */
function badgeOf(chain: string, contract: string) {
  if (findKey(`${chain}:${contract}`)) {
    return { badge: 'verified', reason: '该代币在 Zelvian 的代币清单中' }
  }
  const isToken = chainOf(chain) && (isAddress(contract, { strict: false }) || contract.length > 30)
  return isToken ? { badge: 'caution', reason: '该代币不在 Zelvian 的代币清单中' } : null
}

export function badges({ app }: Service) {
  app.post<{ Body?: { items?: unknown } }>(`${SOCIAL}/badges/lookup`, ({ body }) => {
    const items = Array.isArray(body?.items) ? (body.items as (Item | null)[]).slice(0, 500) : []
    const found = items.flatMap((item) => {
      const [chain, contract] = [String(item?.chain ?? ''), String(item?.contract ?? '')]
      const badge = badgeOf(chain, contract)
      return badge ? [[`${chain}:${contract}`, badge] as const] : []
    })
    return { badges: Object.fromEntries(found) }
  })
}
