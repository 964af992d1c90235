import type { AirdropSeason } from '../../../api/account'
import { getChain } from '../../../chains/catalogue'
import { formatNumber } from '../../../format/figures'
import { isoDay, readTime } from '../../../format/times'
import { HOUR } from '../../../platform/durations'
import type { ClientConfig } from '../../../wallet/config/clientConfig'

type JointSeasons = ClientConfig['airdropJoint']

/** Joint seasons share one pool and their number of participants. */
const isJoint = (season: AirdropSeason, joint: JointSeasons) => joint.codes.includes(season.code)

export function poolText(season: AirdropSeason, joint: JointSeasons): string {
  const shared = isJoint(season, joint) ? joint.pool : null
  return formatNumber(shared ?? season.poolAmount ?? 0, 0)
}

export const participantsOf = (season: AirdropSeason, joint: JointSeasons): number =>
  (isJoint(season, joint) ? season.joiners : undefined) ?? season.participants ?? 0

/** Returns null if the time has passed or is unknown. */
export function timeLeft(until: string | null | undefined, now: number) {
  const hours = Math.floor((readTime(until) - now) / HOUR)
  const isAhead = readTime(until) > now
  return isAhead ? { d: Math.floor(hours / 24), h: hours % 24 } : null
}

/** Formats a date in the device's time zone, such as "2027.01.31". */
function dateText(time: string | null | undefined): string {
  const date = new Date(readTime(time))
  return Number.isNaN(date.getTime()) ? '' : isoDay(date).replaceAll('-', '.')
}

export const dateRange = ({ startsAt, endsAt }: AirdropSeason) =>
  `${dateText(startsAt)} - ${dateText(endsAt)}`

/** Returns the chain on which the rewards are paid. */
export function chainBadge(chain = '', otherColor: string): { color: string; name: string } {
  const { color, name } = getChain(chain) ?? { color: otherColor, name: chain }
  return { color, name }
}
