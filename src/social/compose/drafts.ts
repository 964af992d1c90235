import { cacheKey } from '../../account/sessionCache'
import type { Redpacket } from '../../api/redpacket'
import { readCache, writeCache } from '../../platform/cache'
import type { AttachedTrade } from './attachment'

/** An unpublished post. Its red packet is already paid for. */
export type Draft = { text: string; trade: AttachedTrade | null; packet: Redpacket | null }

type Drafts = Record<string, Draft | undefined>

export const NO_DRAFT: Draft = { text: '', trade: null, packet: null }
export const isEmpty = ({ text, packet }: Draft) => !text.trim() && !packet

const read = async (userId: number) => (await readCache<Drafts>(cacheKey.postDrafts(userId))) ?? {}

/** Stores one draft for each kind of post. `key` identifies the repost. */
export async function storeDraft(userId: number, key: string, draft: Draft) {
  const { [key]: _, ...others } = await read(userId)
  const drafts = isEmpty(draft) ? others : { ...others, [key]: draft }
  await writeCache(cacheKey.postDrafts(userId), drafts)
}

/** Keeps the text if the user signs in while writing. */
export async function readDraft(userId: number, key: string): Promise<Draft> {
  const draft = (await read(userId))[key]
  if (draft || !userId) return draft ?? NO_DRAFT
  const guests = (await read(0))[key]
  if (guests) await storeDraft(0, key, NO_DRAFT)
  return guests ?? NO_DRAFT
}
