import { randomInt } from 'node:crypto'
import type { RedpacketRequirement, RedpacketScene } from '../../../src/api/redpacket'
import { refuse } from './refuse'
import { splitPacket } from './splitPacket'
import { type PacketToken, tokenById } from './tokens'

/** Seconds. */
export const LIFETIMES = [3600, 21_600, 86_400, 259_200]
const MOST_SHARES = { dm: 10, group: 200, feed: 200, live: 200 }
const MAX_BLESSING = 40

/** What the app asks for, before anything of it is checked. */
export type Wish = Partial<
  Record<
    | 'scene'
    | 'sceneId'
    | 'dmTargetId'
    | 'chain'
    | 'tokenId'
    | 'mode'
    | 'shareAmount'
    | 'totalAmount'
    | 'count'
    | 'blessing'
    | 'requirements'
    | 'expiresIn',
    unknown
  >
>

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

const isScene = (scene: unknown): scene is RedpacketScene =>
  Object.hasOwn(MOST_SHARES, String(scene))

function readUnits(amount: unknown): bigint {
  if (!/^\d{1,40}$/.test(String(amount))) throw refuse('badAmount')
  return BigInt(String(amount))
}

function readToken({ tokenId, chain }: Wish): PacketToken {
  const token = tokenById(tokenId)
  if (token?.chain !== chain) throw refuse('tokenOff')
  return token as PacketToken
}

/** Everything about a new packet that can be judged without knowing people and places. */
export function readWish(wish: Wish): Draft {
  const { scene, requirements = [], blessing = '' } = wish
  if (!isScene(scene)) throw refuse('badScene')
  const token = readToken(wish)
  const count = Number(wish.count)
  if (!Number.isInteger(count) || count < 1 || count > MOST_SHARES[scene]) throw refuse('badCount')
  const lifetime = Number(wish.expiresIn)
  if (!LIFETIMES.includes(lifetime)) throw refuse('badExpire')
  if (!Array.isArray(requirements)) throw refuse('badRequirement')

  const mode = wish.mode === 'random' ? 'random' : 'equal'
  const share = mode === 'equal' ? readUnits(wish.shareAmount) : 0n
  const total = mode === 'equal' ? share * BigInt(count) : readUnits(wish.totalAmount)
  const { minShare: least, maxPacket, step } = token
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
        : splitPacket({ total, count, least, step }, (limit) => randomInt(limit)),
    blessing: String(blessing).trim().slice(0, MAX_BLESSING),
    requirements,
    lifetime,
  }
}
