/*
 * Lists the categories from useChannels as rows with their activity counts. A tap on a row opens
 * its channel, while the button inside the row subscribes or unsubscribes in place. Until the list
 * is ready, LoadState stands there with a retry.
 */
import { ScrollView } from 'react-native'
import { fmtT, useT } from '../../../i18n/i18n'
import { useStack } from '../../../navigation/useStack'
import { LoadState } from '../../../ui/EmptyState'
import { Screen } from '../../../ui/headers'
import { ItemRow } from '../../../ui/ItemRow'
import { Text } from '../../../ui/Text'
import { S } from '../../../ui/theme'
import { categoryLabel } from '../categories'
import { useChannels } from './useChannels'

/** Lists the categories of tracked traders, to which the user can subscribe. */
export function SmartMoneyScreen() {
  const t = useT()
  const { navigate } = useStack()
  // The pill that button makes changes the same load that is rendered below, so a new subscription
  // shows in its row.
  const { load, retry, button } = useChannels()
  return (
    <Screen title={t('聪明钱频道')}>
      {load.status === 'ready' ? (
        <ScrollView contentContainerStyle={{ padding: 16 }}>
          <Text style={[S.muted, { marginBottom: 14, fontSize: 13, lineHeight: 19 }]}>
            {t('订阅分类频道,该类聪明钱有新动作即推送提醒')}
          </Text>
          {load.answer
            .filter(({ category }) => category !== 'stock')
            .map((channel) => {
              // Missing counts read as 0. The name signals matches the placeholder in the text: 3
              // active and 12 signals read '活跃 3 · 24h 信号 12' in the source language.
              const { category, active = 0, events24h: signals = 0 } = channel
              return (
                <ItemRow
                  key={category}
                  title={t(...categoryLabel(category))}
                  about={fmtT(t('活跃 {active} · 24h 信号 {signals}'), { active, signals })}
                  lines={3}
                  onPress={() => navigate('Channel', { category })}
                  style={S.card}
                >
                  {button(channel)}
                </ItemRow>
              )
            })}
        </ScrollView>
      ) : (
        <LoadState load={load} onRetry={retry} />
      )}
    </Screen>
  )
}
