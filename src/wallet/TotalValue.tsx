import { useSession } from '../account/session'
import { balanceFigure } from '../format/amounts'
import { dollars } from '../format/figures'
import { useT } from '../i18n/i18n'
import type { IconName } from '../ui/Icon'
import { FailedNote, Note } from '../ui/Note'
import { BigFigure } from './BigFigure'
import { UNSEEN } from './balances/fetchBalances'

/** Until something is known of the active wallet's balances, it must not look empty. */
export const useBalancesStatus = () =>
  useSession(({ balances, balancesStatus }) => (balances === UNSEEN ? balancesStatus : 'loaded'))

/** Says how much there is of a coin. */
export function useHeldFigure() {
  const known = useBalancesStatus() === 'loaded'
  return (amount: string, digits?: number) => (known ? balanceFigure(amount, digits) : '--')
}

/** What the active wallet is worth. */
export function TotalValue({ testID }: { testID: string }) {
  const totalUsd = useSession((session) => session.totalUsd)
  const known = useBalancesStatus() === 'loaded'
  return <BigFigure text={known ? dollars(totalUsd) : '$--'} testID={testID} />
}

/** Stands where holdings would be listed. `nothing` is said of a wallet that is known to be empty. */
export function NoBalances({ nothing, icon }: { nothing: string; icon?: IconName }) {
  const t = useT()
  const refreshBalances = useSession((session) => session.refreshBalances)
  const status = useBalancesStatus()
  if (status === 'failed') return <FailedNote onRetry={() => void refreshBalances()} />
  return <Note icon={icon} text={status === 'loading' ? t('加载中…') : nothing} />
}
