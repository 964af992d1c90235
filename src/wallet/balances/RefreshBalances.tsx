import { useSession } from '../../account/session'
import { RefreshControl } from '../../platform/RefreshControl'

type Props = { onRefresh: () => void; isPulled?: boolean }

/** For the list of a screen, which would be drawn anew at every refresh if it asked for this itself. */
export function RefreshBalances({ onRefresh, isPulled = false, ...props }: Props) {
  const isLoading = useSession((session) => session.balancesStatus === 'loading')
  return <RefreshControl {...props} refreshing={isPulled || isLoading} onRefresh={onRefresh} />
}
