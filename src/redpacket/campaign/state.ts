import type { HongbaoCampaign } from '../../api/account'

/** What a campaign is paid in. The service names it only once the campaign exists, too late for the user. */
export const POT = { chain: 'BSC', token: 'USDT' }

export const modeLabel = (mode?: string) => (mode === 'random' ? '拼手气红包' : '普通红包')

/** The service may take a moment to notice the end. */
export const isOver = ({ status, endsAt }: HongbaoCampaign, now: number) =>
  status === 'expired' || (status === 'active' && Date.parse(endsAt ?? '') < now)

/** Nobody can claim from it any more. */
export const hasEnded = (campaign: HongbaoCampaign, now: number) =>
  isOver(campaign, now) || ['finished', 'refunded', 'failed'].includes(campaign.status)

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

export const campaignLabel = (campaign: HongbaoCampaign, now: number) =>
  isOver(campaign, now) ? '已过期' : (LABELS.get(campaign.status) ?? campaign.status)

/** To a visitor with a share, the share matters more than the campaign. */
export function visitorLabel(campaign: HongbaoCampaign, now: number): string {
  if (!campaign.mine) return campaignLabel(campaign, now)
  return SHARE_LABELS.get(campaign.mine.status ?? '') ?? '发放中'
}

/** Nothing that the page shows will change by itself any more. */
export function isSettled({ status, mine }: HongbaoCampaign): boolean {
  if (mine) return mine.status === 'confirmed' || mine.status === 'failed'
  return ['finished', 'expired', 'refunded', 'failed'].includes(status)
}

export const meetsGates = (campaign: HongbaoCampaign) =>
  (!campaign.needTg || campaign.tgVerified) &&
  (!campaign.needTwitter || campaign.xVerified) &&
  (!campaign.requireInvite || campaign.inviteDone) &&
  !(campaign.newUsersOnly && campaign.notNewUser)
