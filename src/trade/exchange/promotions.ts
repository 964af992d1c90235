import type { PerpPromo } from './records'
import { req } from './request'

async function activities(auth: boolean): Promise<PerpPromo[]> {
  const answer = await req<{ activities?: PerpPromo[] } | null>('GET', '/promo/activities', {
    auth,
  })
  return answer?.activities ?? []
}

export const osdexPromoActivities = () => activities(true)

/** Returns the public promotions, or none after an error. */
export const osdexPromoPublic = () => activities(false).catch((): PerpPromo[] => [])

/** Returns the first promotion whose trial funds the user can claim now, or null. */
export async function osdexClaimableBonus(): Promise<PerpPromo | null> {
  try {
    const isClaimable = ({ claimOpen, asBonus, remaining }: PerpPromo) =>
      claimOpen && asBonus && (remaining ?? 0) > 0
    return (await osdexPromoActivities()).find(isClaimable) ?? null
  } catch {
    return null
  }
}

type BonusAnswer = {
  granted: boolean
  /** In USDC. */
  amount?: number
  /** The reason for a refusal: "already_granted", "not_new_user", "withdrawn" or another code. */
  reason?: string
}

/** `campaign` is the promotion's key. */
export const osdexClaimBonus = (campaign: string) =>
  req<BonusAnswer>('POST', '/bonus/claim', { auth: true, body: { campaign } })
