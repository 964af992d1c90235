import { useSession } from '../../account/session'
import { RefreshControl } from '../../platform/RefreshControl'

type Props = { onRefresh: () => void; isPulled?: boolean }

/** A separate component, so that the list doesn't render again at each refresh. */
export function RefreshBalances({ onRefresh, isPulled = false, ...props }: Props) {
  const isLoading = useSession((session) => session.balancesStatus === 'loading')
  return <RefreshControl {...props} refreshing={isPulled || isLoading} onRefresh={onRefresh} />
}
