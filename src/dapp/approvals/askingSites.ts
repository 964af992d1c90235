import type { Approval } from '../../../workers/chains/assets'
import { useSession } from '../../account/session'
import { cacheKey } from '../../account/sessionCache'
import { normalAddress } from '../../chains/tokenKeys'
import { readCache, writeCache } from '../../platform/cache'
import { serialQueue } from '../../platform/serialQueue'
import { answerOf, useFreshLoad } from '../../ui/useLoad'

/** Hosts by spender. The chain doesn't record which site requested an approval. */
type Sites = Record<string, string>

const queue = serialQueue()
const userId = () => useSession.getState().user?.id ?? 0

/** Stores which site requested the approvals. */
export const rememberSite = (host: string, approvals: readonly Approval[] = []) =>
  queue(async () => {
    if (approvals.length === 0) return
    const key = cacheKey.approvalSites(userId())
    const known = (await readCache<Sites>(key)) ?? {}
    const entries = approvals.map(({ spender }) => [normalAddress(spender), host])
    await writeCache(key, { ...known, ...Object.fromEntries(entries) })
  })

/** Returns the host that requested approvals for a spender on this device. */
export function useAskingSites() {
  const { load } = useFreshLoad('sites', () => readCache<Sites>(cacheKey.approvalSites(userId())))
  const sites = answerOf(load) ?? {}
  return (spender: string): string | undefined => sites[normalAddress(spender)]
}
