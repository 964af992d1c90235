import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { WalletHeader } from '../../ui/headers'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'
import { BalanceList } from './BalanceList'
import { ReceivedList } from './ReceivedList'
import { SentList } from './SentList'

const TABS = [
  { key: 'bal', label: '余额' },
  { key: 'recv', label: '收到的' },
  { key: 'sent', label: '发出的' },
] as const

/** What red packets brought the user, and the packets the user has sent. */
export function MyRedpackets() {
  const t = useT()
  const { goBack } = useNavigation()
  const [tab, setTab] = useState<(typeof TABS)[number]['key']>('bal')

  const tabs = (
    <View role="tablist" style={styles.tabs}>
      {TABS.map(({ key, label }) => (
        <Pressable
          key={key}
          role="tab"
          aria-selected={key === tab}
          onPress={() => setTab(key)}
          style={[styles.tab, key === tab && { borderColor: theme.color.primary }]}
        >
          <Text style={[styles.tabText, key === tab && { color: theme.color.primary }]}>
            {t(label)}
          </Text>
        </Pressable>
      ))}
    </View>
  )

  return (
    <View style={S.screen} testID="screen-MyRedpackets">
      <WalletHeader title={t('我的红包')} onBack={goBack} />
      {tab === 'bal' && <BalanceList tabs={tabs} />}
      {tab !== 'bal' && tabs}
      {tab === 'recv' && <ReceivedList />}
      {tab === 'sent' && <SentList />}
    </View>
  )
}

const styles = StyleSheet.create({
  tabs: {
    flexDirection: 'row',
    paddingHorizontal: 16,
    borderBottomWidth: 1,
    borderBottomColor: theme.color.border,
  },
  tab: {
    flex: 1,
    alignItems: 'center',
    paddingVertical: 11,
    borderBottomWidth: 2,
    borderColor: 'transparent',
  },
  tabText: { fontFamily: theme.ff.bodySemi, fontSize: 14, color: theme.color.muted },
})
