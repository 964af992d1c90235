import { useSession } from '../account/session'
import { useT } from '../i18n/i18n'
import { FailedNote } from '../ui/Note'
import { Text } from '../ui/Text'
import { S } from '../ui/theme'
import { useBalancesStatus } from './TotalValue'

/** Stands where holdings would be listed. `nothing` is said of a wallet that is known to be empty. */
export function NoBalances({ nothing }: { nothing: string }) {
  const t = useT()
  const refreshBalances = useSession((session) => session.refreshBalances)

  switch (useBalancesStatus()) {
    case 'loading':
      return <Text style={S.emptyText}>{t('加载中')}</Text>
    case 'loaded':
      return <Text style={S.emptyText}>{nothing}</Text>
    case 'failed':
      return <FailedNote onRetry={() => void refreshBalances()} />
  }
}
