import { useSession } from '../account/session'
import { useT } from '../i18n/i18n'
import type { IconName } from '../ui/Icon'
import { FailedNote, Note } from '../ui/Note'
import { useBalancesStatus } from './TotalValue'

/** Stands where holdings would be listed. `nothing` is said of a wallet that is known to be empty. */
export function NoBalances({ nothing, icon }: { nothing: string; icon?: IconName }) {
  const t = useT()
  const refreshBalances = useSession((session) => session.refreshBalances)
  const status = useBalancesStatus()
  if (status === 'failed') return <FailedNote onRetry={() => void refreshBalances()} />
  return <Note icon={icon} text={status === 'loading' ? t('加载中…') : nothing} />
}
