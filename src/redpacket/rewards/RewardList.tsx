import { type ReactNode, useState } from 'react'
import { ScrollView } from 'react-native'
import { useT } from '../../i18n/i18n'
import { RefreshControl } from '../../platform/RefreshControl'
import type { IconName } from '../../ui/Icon'
import { LoadNote, Note } from '../../ui/Note'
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
  const [refreshing, setRefreshing] = useState(false)

  function refresh() {
    setRefreshing(true)
    void retry().finally(() => setRefreshing(false))
  }

  function content() {
    if (loaded.status !== 'ready') return <LoadNote load={loaded} onRetry={retry} />
    if (loaded.answer.length) return children(loaded.answer)
    return <Note icon={emptyIcon} text={t(emptyText)} />
  }

  return (
    <ScrollView
      contentContainerStyle={{ padding: 16, paddingBottom: 40 }}
      refreshControl={<RefreshControl refreshing={refreshing} onRefresh={refresh} />}
    >
      {top}
      {content()}
    </ScrollView>
  )
}
