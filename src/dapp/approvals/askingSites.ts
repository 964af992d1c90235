import type { Approval } from '../../../workers/chains/assets'
import { useSession } from '../../account/session'
import { cacheKey } from '../../account/sessionCache'
import { normalAddress } from '../../chains/tokenKeys'
import { readCache, writeCache } from '../../platform/cache'
import { serialQueue } from '../../platform/serialQueue'
import { answerOf, useFreshLoad } from '../../ui/useLoad'

/** Hosts by the contract that got a right: the chain does not know who asked for it. */
type Sites = Record<string, string>

const step = serialQueue()
const userId = () => useSession.getState().user?.id ?? 0

/** Notes which site somebody gave rights to. */
export const rememberSite = (host: string, rights: readonly Approval[] = []) =>
  step(async () => {
    if (rights.length === 0) return
    const key = cacheKey.approvalSites(userId())
    const known = (await readCache<Sites>(key)) ?? {}
    const asked = rights.map(({ spender }) => [normalAddress(spender), host])
    await writeCache(key, { ...known, ...Object.fromEntries(asked) })
  })

/** The site that asked for a contract's rights, as far as this phone has seen. */
export function useAskingSites() {
  const { load } = useFreshLoad('sites', () => readCache<Sites>(cacheKey.approvalSites(userId())))
  const sites = answerOf(load) ?? {}
  return (spender: string): string | undefined => sites[normalAddress(spender)]
}
