import { useSession } from '../account/session'
import type { IconName } from '../ui/Icon'
import { LoadNote } from '../ui/Note'
import { useBalancesStatus } from './TotalValue'

/** Stands where holdings would be listed. `nothing` is said of a wallet that is known to be empty. */
export function NoBalances({ nothing, icon }: { nothing: string; icon?: IconName }) {
  const refreshBalances = useSession((session) => session.refreshBalances)
  const status = useBalancesStatus()
  return (
    <LoadNote
      load={{ status: status === 'loaded' ? 'ready' : status }}
      empty={nothing}
      icon={icon}
      onRetry={() => void refreshBalances()}
    />
  )
}
