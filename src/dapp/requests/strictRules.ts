import { cc, DEFAULT_CLIENT_CONFIG, unlimitedMin } from '../../wallet/config/clientConfig'
import type { RiskFlag } from '../../wallet/config/defaults'

/** The service can make these rules stricter, but not talk the app out of a warning. */
const { approvalRules, knownSpenders } = DEFAULT_CLIENT_CONFIG

export const spenderName = (address: string): string | null => {
  const key = address.toLowerCase()
  return Object.hasOwn(knownSpenders, key) ? (knownSpenders[key] ?? null) : null
}

export const isUnlimited = (units: bigint): boolean =>
  units >= unlimitedMin() || units >= 2n ** BigInt(approvalRules.unlimitedMinPow2)

/** In days. */
export const longestRight = (): number =>
  Math.min(cc().approvalRules.longExpiryDays, approvalRules.longExpiryDays)

export const needsAck = (flag: RiskFlag): boolean =>
  [cc().approvalRules, approvalRules].some(({ ackRequired }) => ackRequired.includes(flag))
