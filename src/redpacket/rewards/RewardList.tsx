import { useFocusEffect } from '@react-navigation/native'
import { type ReactNode, useCallback, useState } from 'react'
import { ActivityIndicator, ScrollView, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { RefreshControl } from '../../platform/RefreshControl'
import { Icon, type IconName } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'

type Props<Item> = {
  /** Must not change between renderings. */
  load: () => Promise<{ list?: Item[] }>
  emptyIcon: IconName
  emptyText: string
  children: (list: Item[]) => ReactNode
}

/** Loads each time its screen comes into view. After a failure the last good list stays. */
export function RewardList<Item>({ load, emptyIcon, emptyText, children }: Props<Item>) {
  const t = useT()
  const [list, setList] = useState<Item[] | null>(null)
  const [refreshing, setRefreshing] = useState(false)

  const read = useCallback(
    () =>
      load().then(
        (answer) => setList(answer.list ?? []),
        () => setList((last) => last ?? []),
      ),
    [load],
  )
  useFocusEffect(useCallback(() => void read(), [read]))

  function refresh() {
    setRefreshing(true)
    void read().finally(() => setRefreshing(false))
  }

  if (!list) {
    return (
      <View style={{ flex: 1, justifyContent: 'center' }}>
        <ActivityIndicator color={theme.color.primary} />
      </View>
    )
  }
  return (
    <ScrollView
      contentContainerStyle={{ padding: 16, paddingBottom: 40 }}
      refreshControl={<RefreshControl refreshing={refreshing} onRefresh={refresh} />}
    >
      {list.length === 0 && (
        <View style={[S.card, S.empty, { gap: 14 }]}>
          <Icon name={emptyIcon} size={40} color={theme.color.muted} />
          <Text style={S.emptyText}>{t(emptyText)}</Text>
        </View>
      )}
      {children(list)}
    </ScrollView>
  )
}
