/*
 * Runs `reload` through `useBusy`, whose `busy` flag drives the indicator. Other props reach the
 * control unchanged.
 */
import { RefreshControl } from '../platform/RefreshControl'
import { useBusy } from './useBusy'

/** The `refreshControl` of a list. */
export function PullToRefresh({ reload, ...props }: { reload: () => Promise<unknown> }) {
  const { busy, run } = useBusy()
  return <RefreshControl {...props} refreshing={busy} onRefresh={() => void run(reload)} />
}
