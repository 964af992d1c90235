/*
 * Turns a request for a new packet into a checked draft with exact bigint amounts. The zod fields
 * check the form of the request. `readWish` then looks up the token, holds count, lifetime and
 * total against the limits, and divides the money into shares. It throws at the first failed
 * check, so a returned draft has passed them all.
 */
import { z } from 'zod'
import type { RedpacketRequirement, RedpacketScene } from '../../../src/api/redpacket'
import { id, list, maybe, text, truncated, whole } from '../../fields'
import { refuse } from './refuse'
import { splitPacket } from './splitPacket'
import { type PacketToken, tokenById } from './tokens'

/** In seconds. */
export const LIFETIMES = [3600, 21_600, 86_400, 259_200]
const MAX_SHARES = { dm: 10, group: 200, feed: 200, live: 200 }
const MAX_BLESSING = 40

/** Base units as a string. */
const units = text(100)

export const wish = {
  scene: z.enum(['dm', 'group', 'feed', 'live']),
  sceneId: maybe(id),
  dmTargetId: maybe(id),
  chain: text(40),
  tokenId: id,
  mode: z.enum(['random', 'equal']),
  shareAmount: maybe(units),
  totalAmount: maybe(units),
  count: whole(),
  blessing: maybe(truncated(MAX_BLESSING)),
  requirements: maybe(
    list(
      z.discriminatedUnion('type', [
        z.object({ type: z.literal('follow'), userId: id }),
        z.object({ type: z.literal('join_group'), convId: id }),
      ]),
      2,
    ),
  ),
  expiresIn: whole(),
}
export type Wish = z.output<z.ZodObject<typeof wish>>

export type Draft = {
  scene: RedpacketScene
  token: PacketToken
  mode: 'random' | 'equal'
  shares: bigint[]
  total: bigint
  blessing: string
  requirements: RedpacketRequirement[]
  lifetime: number
}

/**
 * The default makes a missing amount fail the pattern, so the amount that the mode needs is
 * mandatory although the schema lets both be absent.
 */
function readUnits(amount = ''): bigint {
  if (!/^\d{1,40}$/.test(amount)) throw refuse('badAmount')
  return BigInt(amount)
}

function readToken({ tokenId, chain }: Wish): PacketToken {
  const token = tokenById(tokenId)
  // An unknown token gives undefined, which equals no chain, so it is refused like a wrong chain.
  // The cast below relies on this.
  if (token?.chain !== chain) throw refuse('tokenOff')
  return token as PacketToken
}

/** Validates everything about a new packet that doesn't depend on people or chats. */
export function readWish(request: Wish): Draft {
  const { scene, count, mode, requirements = [], blessing = '', expiresIn: lifetime } = request
  const token = readToken(request)
  if (count < 1 || count > MAX_SHARES[scene]) throw refuse('badCount')
  if (!LIFETIMES.includes(lifetime)) throw refuse('badExpire')

  const share = mode === 'equal' ? readUnits(request.shareAmount) : 0n
  // Equal mode ignores `totalAmount`: 3 shares of 5 units make 15.
  const total = mode === 'equal' ? share * BigInt(count) : readUnits(request.totalAmount)
  const { minShare: least, maxPacket, step } = token
  // With a least share of 10 and a count of 3, 29 is refused and 30 passes.
  if (total < least * BigInt(count)) throw refuse('belowMinShare')
  if (total > maxPacket) throw refuse('overMaxPacket')

  return {
    scene,
    token,
    mode,
    total,
    shares:
      mode === 'equal'
        ? Array<bigint>(count).fill(share)
        : splitPacket({ total, count, least, step }),
    blessing,
    requirements,
    lifetime,
  }
}
