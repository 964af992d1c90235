import { RefreshControl } from '../platform/RefreshControl'
import { useBusy } from './useBusy'

/** The `refreshControl` of a list that loads again when it is pulled down. */
export function PullToRefresh({ reload, ...props }: { reload: () => Promise<unknown> }) {
  const { busy, run } = useBusy()
  return <RefreshControl {...props} refreshing={busy} onRefresh={() => void run(reload)} />
}
