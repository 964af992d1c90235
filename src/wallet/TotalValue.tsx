import { useSession } from '../account/session'
import { usdFigure } from './amounts'
import { BigFigure } from './BigFigure'

/** While balances load and none are known yet, the wallet must not look empty. */
export const useAwaitsBalances = () =>
  useSession(({ balances, balancesLoading }) => balancesLoading && balances.length === 0)

/** What the active wallet is worth. */
export function TotalValue({ testID }: { testID: string }) {
  const totalUsd = useSession((session) => session.totalUsd)
  return (
    <BigFigure text={useAwaitsBalances() ? '$--' : `$${usdFigure(totalUsd)}`} testID={testID} />
  )
}
