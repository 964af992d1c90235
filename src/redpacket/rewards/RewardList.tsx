import { type ReactNode, useState } from 'react'
import { ScrollView, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { RefreshControl } from '../../platform/RefreshControl'
import { Icon, type IconName } from '../../ui/Icon'
import { LoadNote } from '../../ui/Note'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'
import { useFreshLoad } from '../../ui/useLoad'

type Props<Item> = {
  load: () => Promise<{ list?: Item[] }>
  emptyIcon: IconName
  emptyText: string
  /** Stands above the list, whatever becomes of it. */
  top?: ReactNode
  children: (list: Item[]) => ReactNode
}

/** Loads each time its screen comes into view. After a failure the last good list stays. */
export function RewardList<Item>({ load, emptyIcon, emptyText, top, children }: Props<Item>) {
  const t = useT()
  const { load: loaded, retry } = useFreshLoad('', async () => (await load()).list ?? [])
  const [refreshing, setRefreshing] = useState(false)

  function refresh() {
    setRefreshing(true)
    void retry().finally(() => setRefreshing(false))
  }

  function content() {
    if (loaded.status !== 'ready') return <LoadNote load={loaded} onRetry={retry} />
    if (loaded.answer.length) return children(loaded.answer)
    return (
      <View style={[S.card, S.empty, { gap: 14 }]}>
        <Icon name={emptyIcon} size={40} color={theme.color.muted} />
        <Text style={S.emptyText}>{t(emptyText)}</Text>
      </View>
    )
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
