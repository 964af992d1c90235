/*
 * Turns the text that a user types into the request for a new campaign. The form keeps numbers and
 * lists as strings, so half-typed input survives, and they are converted only for checking and
 * sending. `toRequest` runs `findProblems` again itself and returns null on any problem, so
 * callers needn't check first. Text left behind in a condition that is switched off is neither
 * checked nor sent.
 */
import type { NewHongbao } from '../../api/account'
import { parseAmount, toBaseUnits } from '../../format/amounts'
import { calculateTotal, type Problem } from '../packets/draft'
import { POT } from './state'

/** The service accepts six decimals. */
const DECIMALS = 6
const MIN_SHARE = '0.01'

/** The content of the form, as typed. */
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

/** Splits a typed list and removes duplicates. */
export const listEntries = (text: string): string[] => [
  ...new Set(text.split(/[\s,\uff0c、]+/).filter(Boolean)),
]

type Limits = { maxAmount: number; maxSlots: number }

/**
 * Converts to whole base units as a string: '0.01' with 6 decimals becomes '10000'.
 */
const unitsOf = (amount: string | number) => String(toBaseUnits(String(amount), DECIMALS))

/** Returns the problem of each field, or null. Empty amounts are no problem yet. */
export function findProblems(draft: Draft, { maxAmount, maxSlots }: Limits) {
  // The typed amount is the total for all slots, whatever the draft's mode. With 3 slots, 0.02 is
  // therefore too little, as 0.03 is the least. Text that can't be parsed is passed on unchanged
  // so that `calculateTotal` reports it. An empty count is taken as 1, so the amount can be
  // checked before the slots are filled in.
  const amounts = {
    mode: 'random' as const,
    amount: parseAmount(draft.total) ?? draft.total,
    count: Number(draft.slots || 1),
    maxCount: maxSlots,
  }
  const token = { decimals: DECIMALS, symbol: POT.token }
  const bounds = { minShare: unitsOf(MIN_SHARE), maxPacket: unitsOf(maxAmount) }
  const total = calculateTotal(amounts, { ...token, ...bounds })
  const missing = (text: string, isMissing: boolean): Problem | null =>
    isMissing ? { text } : null
  // Problems with the slot count also appear under `amount`. Lists are judged by their entries, so
  // ', ' counts as empty. The negated comparison also catches text that isn't a number, because
  // NaN >= 1 is false.
  return {
    amount: 'problem' in total ? total.problem : null,
    groups: missing('请先填写 Telegram 群', draft.needsGroups && !listEntries(draft.groups).length),
    accounts: missing('请先填写 X 账号', draft.needsFollows && !listEntries(draft.accounts).length),
    invites: missing('请填写至少 1 人', draft.needsInvites && !(Number(draft.inviteMin) >= 1)),
  }
}

/** Returns the request for the service, or null if the form is incomplete or has a problem. */
export function toRequest(draft: Draft, limits: Limits): NewHongbao | null {
  // Empty total and slots are tested here because `findProblems` stays silent about them.
  const isComplete =
    draft.total &&
    draft.slots &&
    Object.values(findProblems(draft, limits)).every((problem) => !problem)
  if (!isComplete) return null
  return {
    totalAmount: Number(parseAmount(draft.total)),
    slots: Number(draft.slots),
    mode: draft.mode,
    ttlHours: draft.ttlHours,
    newUsersOnly: draft.newUsersOnly,
    tgGroups: draft.needsGroups ? listEntries(draft.groups) : [],
    xTargets: draft.needsFollows ? listEntries(draft.accounts) : [],
    requireInvite: draft.needsInvites,
    inviteMin: draft.needsInvites ? Number(draft.inviteMin) : 1,
    inviteMode: draft.inviteMode,
    inviteWindow: 'campaign',
  }
}
