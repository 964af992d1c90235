/*
 * Shows a category picker above the list of tracked traders. The chosen category is the only state
 * here, and `TraderList` loads again under a new key when it changes.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { useT } from '../../../i18n/i18n'
import { Screen } from '../../../ui/headers'
import { Segments } from '../../../ui/segments'
import { RADAR_CATEGORIES, type RadarCategory } from '../categories'
import { TraderList } from './TraderList'

/** Lists all tracked traders. */
export function TradersScreen() {
  const t = useT()
  const [category, setCategory] = useState<RadarCategory>('all')
  // The "all" choice becomes `undefined`, which `TraderList` takes as no category; any other key
  // is passed on as it is.
  return (
    <Screen title={t('关注交易者')}>
      <View style={{ paddingHorizontal: 16, paddingVertical: 8 }}>
        <Segments
          value={category}
          onChange={setCategory}
          options={RADAR_CATEGORIES.map(({ key, label }) => ({ key, label: t(...label) }))}
        />
      </View>
      <TraderList showsCategory category={category === 'all' ? undefined : category} limit={80} />
    </Screen>
  )
}
