import type { HongbaoCampaign } from '../../api/account'

/**
 * The coin of all campaigns. The service returns it only after the campaign was created, but the user has to
 * see it before.
 */
export const POT = { chain: 'BSC', token: 'USDT' }

export const modeLabel = (mode?: string) => (mode === 'random' ? '拼手气红包' : '普通红包')

/** Decided by the service: the phone's clock may be wrong. */
export const hasEnded = ({ status }: HongbaoCampaign) =>
  ['finished', 'expired', 'refunded', 'failed'].includes(status)

const SHARE_LABELS = new Map([
  ['confirmed', '红包已到账'],
  ['awaiting_wallet', '待创建钱包'],
  ['failed', '发放失败'],
])

const LABELS = new Map([
  ['draft', '待激活'],
  ['funding', '待激活'],
  ['active', '进行中'],
  ['finished', '已抢光'],
  ['expired', '已过期'],
  ['refunded', '已退回'],
  ['failed', '发放失败'],
])

export const campaignLabel = ({ status }: HongbaoCampaign) => LABELS.get(status) ?? status

/** Returns the status for a visitor. Their own share comes first. */
export function visitorLabel(campaign: HongbaoCampaign): string {
  if (!campaign.mine) return campaignLabel(campaign)
  return SHARE_LABELS.get(campaign.mine.status ?? '') ?? '发放中'
}

/** Returns whether the campaign can't change any more, so that polling can stop. */
export function isSettled(campaign: HongbaoCampaign): boolean {
  const { mine } = campaign
  return mine ? mine.status === 'confirmed' || mine.status === 'failed' : hasEnded(campaign)
}

export const meetsGates = (campaign: HongbaoCampaign) =>
  (!campaign.needTg || campaign.tgVerified) &&
  (!campaign.needTwitter || campaign.xVerified) &&
  (!campaign.requireInvite || campaign.inviteDone) &&
  !(campaign.newUsersOnly && campaign.notNewUser)
