import type { ReactNode } from 'react'
import { ScrollView } from 'react-native'
import { useT } from '../../i18n/i18n'
import { EmptyState, LoadState } from '../../ui/EmptyState'
import type { IconName } from '../../ui/Icon'
import { PullToRefresh } from '../../ui/PullToRefresh'
import { useFreshLoad } from '../../ui/useLoad'

type Props<Item> = {
  /** Lists with the same name share a cache. */
  name: string
  load: () => Promise<{ list?: Item[] }>
  emptyIcon: IconName
  emptyText: string
  /** Always shown above the list. */
  top?: ReactNode
  children: (list: Item[]) => ReactNode
}

/** Reloads whenever its screen becomes visible. After a failure, the last list stays. */
export function RewardList<Item>({ name, load, emptyIcon, emptyText, top, children }: Props<Item>) {
  const t = useT()
  const { load: loaded, retry } = useFreshLoad(
    name,
    async () => (await load()).list ?? [],
    'rewards',
  )

  function content() {
    if (loaded.status !== 'ready') return <LoadState load={loaded} onRetry={retry} />
    if (loaded.answer.length) return children(loaded.answer)
    return <EmptyState icon={emptyIcon} text={t(emptyText)} />
  }

  return (
    <ScrollView
      contentContainerStyle={{ padding: 16, paddingBottom: 40 }}
      refreshControl={<PullToRefresh reload={retry} />}
    >
      {top}
      {content()}
    </ScrollView>
  )
}
