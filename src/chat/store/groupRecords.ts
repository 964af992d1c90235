import type { GroupMember, GroupRole, GroupTicker, GroupToken, JoinMode } from '../../api/im'
import { fmtT } from '../../i18n/i18n'

export type { GroupDetail, GroupMember, GroupTicker, GroupToken, JoinMode } from '../../api/im'

type T = (text: string) => string
type Role = GroupRole | string | null | undefined

/** The service checks all permissions. These rules only decide what the app offers. */

export const isGroupOwner = (role: Role) => role === 'owner'

export const canManageGroup = (role: Role) => role === 'owner' || role === 'admin'

/** Returns a Chinese source text, or null for ordinary members. */
export function roleLabel(role: Role): string | null {
  if (role === 'owner') return '群主'
  return role === 'member' ? null : '管理员'
}

export function canInvite(myRole: Role, joinMode: JoinMode | undefined): boolean {
  return canManageGroup(myRole) || joinMode !== 'paid'
}

/** A group can prevent its members from opening each other's profiles. */
export function canOpenProfiles(myRole: Role, forbidAdd: boolean | undefined): boolean {
  return canManageGroup(myRole) || !forbidAdd
}

export const isMuted = (member: Pick<GroupMember, 'mutedUntil'>) => Boolean(member.mutedUntil)

/** All texts here and below are Chinese source texts. */
export const JOIN_MODES: readonly { key: JoinMode; label: string; description: string }[] = [
  { key: 'public', label: '完全公开', description: '任何人可直接加入' },
  { key: 'apply', label: '申请加入', description: '需群主/管理员通过申请' },
  { key: 'token', label: '持币加入', description: '持有群代币达标才能加入' },
  // Not available yet.
  { key: 'paid', label: '付费加入', description: '暂未开放' },
]

export const RETENTIONS = [
  { seconds: 0, label: '永久' },
  { seconds: 604_800, label: '7 天' },
  { seconds: 2_592_000, label: '30 天' },
] as const

export function retentionText(t: T, seconds: number | null | undefined): string {
  const choice = RETENTIONS.find((each) => each.seconds === (seconds || 0))
  if (choice) return t(choice.label)
  const days = Math.round(Number(seconds) / 86_400)
  return days === 1 ? t('1 天') : fmtT(t('{n} 天'), { n: days })
}

export const MUTE_DURATIONS = [
  { minutes: 10, label: '10 分钟' },
  { minutes: 60, label: '1 小时' },
  { minutes: 1440, label: '1 天' },
  { minutes: 10_080, label: '7 天' },
] as const

/** The maximum length of each text of a group, in characters. */
export const TEXT_LIMITS = {
  title: 32,
  intro: 512,
  announcement: 2000,
  card: 64,
  remark: 64,
  aiWelcome: 500,
  dappUrl: 512,
} as const

/** Returns the holding required to join, such as "$ZELV · at least 100". */
export function groupTokenText(t: T, token: Pick<GroupToken, 'symbol' | 'min'>): string {
  if (!token.min) return `$${token.symbol}`
  return fmtT(t('{symbol} · 门槛 ≥{min}'), { symbol: `$${token.symbol}`, min: token.min })
}

export const MAX_TICKERS = 10

/** Adds a token. Returns the same list if it is full or already has the token. */
export function addTicker(tickers: GroupTicker[], token: GroupTicker): GroupTicker[] {
  const isSame = (each: GroupTicker) =>
    each.chain === token.chain && each.contract.toLowerCase() === token.contract.toLowerCase()
  return tickers.length >= MAX_TICKERS || tickers.some(isSame) ? tickers : [...tickers, token]
}
