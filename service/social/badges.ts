/*
 * Answers a batch lookup of tokens with a badge for each one that is listed or at least looks like
 * a token. The answer is keyed by `chain:contract`, so duplicates share an entry and unrecognized
 * items are missing from it.
 */
import { isAddress } from 'viem'
import { z } from 'zod'
import type { Service } from '../context'
import { list, text } from '../fields'
import { takes } from '../requests'
import { chainOf } from '../trade/token/networks'
import { SOCIAL } from './people'
import { findKey } from './tokenKeys'

const token = z.object({ chain: text(), contract: text() })

/** Returns "verified" for listed tokens. Nothing is known about other contracts. */
function badgeOf(chain: string, contract: string) {
  if (findKey(`${chain}:${contract}`)) {
    return { badge: 'verified', reason: '该代币在 Zelvian 的代币清单中' }
  }
  // `strict: false` accepts addresses whatever their checksum. Other formats only need more than
  // 30 characters on a known chain.
  const isToken = chainOf(chain) && (isAddress(contract, { strict: false }) || contract.length > 30)
  return isToken ? { badge: 'caution', reason: '该代币不在 Zelvian 的代币清单中' } : null
}

export function badges({ app }: Service) {
  app.post(`${SOCIAL}/badges/lookup`, takes({ body: { items: list(token, 500) } }), ({ body }) => {
    const found = body.items.flatMap(({ chain, contract }) => {
      const badge = badgeOf(chain, contract)
      return badge ? [[`${chain}:${contract}`, badge] as const] : []
    })
    return { badges: Object.fromEntries(found) }
  })
}
