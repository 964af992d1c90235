import type { ReactNode } from 'react'
import { ScrollView } from 'react-native'
import { useT } from '../../i18n/i18n'
import { EmptyState, LoadState } from '../../ui/EmptyState'
import type { IconName } from '../../ui/Icon'
import { PullToRefresh } from '../../ui/PullToRefresh'
import { useFreshLoad } from '../../ui/useLoad'

type Props<Item> = {
  /** The list shows at once what one of this name showed last. */
  name: string
  load: () => Promise<{ list?: Item[] }>
  emptyIcon: IconName
  emptyText: string
  /** Stands above the list, whatever becomes of it. */
  top?: ReactNode
  children: (list: Item[]) => ReactNode
}

/** Loads each time its screen comes into view. After a failure the last good list stays. */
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
