/*
 * Switches between the balances, the received packets and the sent ones. Only the chosen list is
 * mounted, so each list starts anew when the user comes back to it.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { Screen } from '../../ui/headers'
import { Tabs } from '../../ui/segments'
import { BalanceList } from './BalanceList'
import { ReceivedList } from './ReceivedList'
import { SentList } from './SentList'

const TABS = [
  { key: 'bal', label: '余额' },
  { key: 'recv', label: '收到的' },
  { key: 'sent', label: '发出的' },
] as const
/**
 * Derived from the keys in `TABS`, so a new entry there extends the type too.
 */
type Tab = (typeof TABS)[number]['key']

/** The user's red-packet balances, and their received and sent packets. */
export function MyRedpackets() {
  const t = useT()
  const [tab, setTab] = useState<Tab>('bal')
  // Copies the route's params when the screen mounts; `choose` can then clear the copy without
  // touching the route.
  const [params, setParams] = useState(useParams('MyRedpackets'))

  function choose(next: Tab) {
    setTab(next)
    setParams(undefined) // otherwise returning to the balances would start the withdrawal again
  }

  // Built here but placed by `BalanceList` on its tab, because the total stands above the tabs
  // there.
  const tabs = (
    <View style={{ paddingHorizontal: 16 }}>
      <Tabs
        wide
        value={tab}
        onChange={choose}
        options={TABS.map(({ key, label }) => ({ key, label: t(label) }))}
      />
    </View>
  )

  return (
    <Screen title={t('我的红包')}>
      {tab === 'bal' && <BalanceList tabs={tabs} initialCoin={params} />}
      {tab !== 'bal' && tabs}
      {tab === 'recv' && <ReceivedList />}
      {tab === 'sent' && <SentList />}
    </Screen>
  )
}
