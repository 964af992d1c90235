/*
 * Shows one category behind a switch between its signals and its traders. The category comes from
 * the route and goes to whichever list is mounted, while useChannels supplies the subscribe button
 * for the header.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { useT } from '../../../i18n/i18n'
import { useParams } from '../../../navigation/useParams'
import { Screen } from '../../../ui/headers'
import { Segments } from '../../../ui/segments'
import { answerOf } from '../../../ui/useLoad'
import { categoryLabel } from '../categories'
import { TraderList } from '../traders/TraderList'
import { SignalList } from './SignalList'
import { useChannels } from './useChannels'

/** The trades and traders of one category. */
export function ChannelScreen() {
  const t = useT()
  // With || an empty category falls back to 'meme' as well as a missing one.
  const category = useParams('Channel')?.category || 'meme'
  const [tab, setTab] = useState<'signals' | 'traders'>('signals')
  const { load, button } = useChannels()
  // The button also shows after a failed load. If the category isn't found, this bare channel has
  // no following flag, which the button shows as not subscribed.
  const channel = answerOf(load)?.find((each) => each.category === category) ?? { category }
  return (
    <Screen
      title={t(...categoryLabel(category))}
      right={load.status !== 'loading' && button(channel)}
    >
      <View style={{ paddingHorizontal: 16, paddingVertical: 8 }}>
        <Segments
          value={tab}
          onChange={setTab}
          options={[
            { key: 'signals', label: t('信号') },
            { key: 'traders', label: t('榜单') },
          ]}
        />
      </View>
      {tab === 'signals' ? (
        <SignalList category={category} />
      ) : (
        <TraderList category={category} limit={60} showsCategory={false} />
      )}
    </Screen>
  )
}
