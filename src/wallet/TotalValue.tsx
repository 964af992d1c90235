import { useSession } from '../account/session'
import { formatBalance } from '../format/amounts'
import { formatDollars } from '../format/figures'
import { useT } from '../i18n/i18n'
import { EmptyState, ErrorState } from '../ui/EmptyState'
import type { IconName } from '../ui/Icon'
import { BigFigure } from './BigFigure'
import { NOT_LOADED } from './balances/fetchBalances'

/** Until something is known of the active wallet's balances, it must not look empty. */
export const useBalancesStatus = () =>
  useSession(({ balances, balancesStatus }) =>
    balances === NOT_LOADED ? balancesStatus : 'loaded',
  )

/** Says how much there is of a coin. */
export function useHeldFigure() {
  const known = useBalancesStatus() === 'loaded'
  return (amount: string, digits?: number) => (known ? formatBalance(amount, digits) : '--')
}

/** What the active wallet is worth. */
export function TotalValue({ testID }: { testID: string }) {
  const totalUsd = useSession((session) => session.totalUsd)
  const known = useBalancesStatus() === 'loaded'
  return <BigFigure text={known ? formatDollars(totalUsd) : '$--'} testID={testID} />
}

/** Stands where holdings would be listed. `nothing` is said of a wallet that is known to be empty. */
export function NoBalances({ nothing, icon }: { nothing: string; icon?: IconName }) {
  const t = useT()
  const refreshBalances = useSession((session) => session.refreshBalances)
  const status = useBalancesStatus()
  if (status === 'failed') return <ErrorState onRetry={() => void refreshBalances()} />
  return <EmptyState icon={icon} text={status === 'loading' ? t('加载中…') : nothing} />
}
