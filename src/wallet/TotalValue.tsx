import { useSession } from '../account/session'
import { formatBalance } from '../format/amounts'
import { formatDollars } from '../format/figures'
import { useT } from '../i18n/i18n'
import { EmptyState, ErrorState } from '../ui/EmptyState'
import type { IconName } from '../ui/Icon'
import { BigFigure } from './BigFigure'
import { NOT_LOADED } from './balances/fetchBalances'

/** Returns the status of the balances; "loaded" also if the last known ones are shown. */
export const useBalancesStatus = () =>
  useSession(({ balances, balancesStatus }) =>
    balances === NOT_LOADED ? balancesStatus : 'loaded',
  )

/** Returns a function that formats a balance; "--" while it is unknown. */
export function useBalanceFormat() {
  const known = useBalancesStatus() === 'loaded'
  return (amount: string, digits?: number) => (known ? formatBalance(amount, digits) : '--')
}

/** Shows the total value of the active wallet. */
export function TotalValue({ testID }: { testID: string }) {
  const totalUsd = useSession((session) => session.totalUsd)
  const known = useBalancesStatus() === 'loaded'
  return <BigFigure text={known ? formatDollars(totalUsd) : '$--'} testID={testID} />
}

/** Shown in place of the holdings. `emptyText` is the text of an empty wallet. */
export function NoBalances({ emptyText, icon }: { emptyText: string; icon?: IconName }) {
  const t = useT()
  const refreshBalances = useSession((session) => session.refreshBalances)
  const status = useBalancesStatus()
  if (status === 'failed') return <ErrorState onRetry={() => void refreshBalances()} />
  return <EmptyState icon={icon} text={status === 'loading' ? t('加载中…') : emptyText} />
}
