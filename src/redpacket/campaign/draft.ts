import type { NewHongbao } from '../../api/account'
import { parseAmount } from '../../format/amounts'

/** A campaign as its creator puts it together: texts as they were typed. */
export type Draft = {
  total: string
  slots: string
  mode: NewHongbao['mode']
  ttlHours: number
  needsGroups: boolean
  groups: string
  needsFollows: boolean
  accounts: string
  needsInvites: boolean
  inviteMin: string
  inviteMode: NewHongbao['inviteMode']
  newUsersOnly: boolean
}

export const emptyDraft: Draft = {
  total: '',
  slots: '',
  mode: 'random',
  ttlHours: 24,
  needsGroups: false,
  groups: '',
  needsFollows: false,
  accounts: '',
  needsInvites: false,
  inviteMin: '1',
  inviteMode: 'registered',
  newUsersOnly: false,
}

/** The entries of a typed list, each once, in the order of the text. */
export const listEntries = (text: string): string[] => [
  ...new Set(text.split(/[\s,\uff0c、]+/).filter(Boolean)),
]

/** What the service is asked for, or null while something is missing or out of bounds. */
export function toRequest(
  draft: Draft,
  { maxAmount, maxSlots }: { maxAmount: number; maxSlots: number },
): NewHongbao | null {
  const totalAmount = Number(parseAmount(draft.total))
  const slots = Number(draft.slots)
  const tgGroups = draft.needsGroups ? listEntries(draft.groups) : []
  const xTargets = draft.needsFollows ? listEntries(draft.accounts) : []
  const inviteMin = draft.needsInvites ? Number(draft.inviteMin) : 1
  const isComplete =
    totalAmount > 0 &&
    totalAmount <= maxAmount &&
    slots >= 1 &&
    slots <= maxSlots &&
    inviteMin >= 1 &&
    (!draft.needsGroups || tgGroups.length > 0) &&
    (!draft.needsFollows || xTargets.length > 0)
  if (!isComplete) return null
  return {
    totalAmount,
    slots,
    mode: draft.mode,
    ttlHours: draft.ttlHours,
    newUsersOnly: draft.newUsersOnly,
    tgGroups,
    xTargets,
    requireInvite: draft.needsInvites,
    inviteMin,
    inviteMode: draft.inviteMode,
    inviteWindow: 'campaign',
  }
}
