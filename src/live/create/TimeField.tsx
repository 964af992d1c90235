import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { dayAndClock } from '../../format/times'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'
import { ChoiceChip } from '../settings/ChoiceChip'
import { TimeSheet } from './TimeSheet'
import { quickTimes } from './times'

type Props = {
  /** Unix seconds. */
  time: number | null
  onChange: (time: number) => void
}

/** When the room opens. */
export function TimeField({ time, onChange }: Props) {
  const t = useT()
  const [isOpen, setOpen] = useState(false)
  // The offers stay as they were tapped, so that the chosen one is known by its time.
  const [offers, setOffers] = useState(() => quickTimes(new Date()))
  const isOffered = offers.some((offer) => offer.time === time)

  const choose = (place: number) => {
    const fresh = quickTimes(new Date())
    setOffers(fresh)
    if (fresh[place]) onChange(fresh[place].time)
  }

  return (
    <View style={{ gap: 10 }}>
      <View style={styles.chips}>
        {offers.map((offer, place) => (
          <ChoiceChip
            key={offer.label}
            label={t(offer.label)}
            isChosen={offer.time === time}
            onPress={() => choose(place)}
          />
        ))}
        <ChoiceChip
          label={t('自定义')}
          isChosen={!!time && !isOffered}
          onPress={() => setOpen(true)}
        />
      </View>
      {!!time && (
        <Text style={styles.time} testID="scheduled-time">
          {`${t('预约时间')}: ${dayAndClock(new Date(time * 1000))}`}
        </Text>
      )}
      <TimeSheet visible={isOpen} time={time} onClose={() => setOpen(false)} onChoose={onChange} />
    </View>
  )
}

const styles = StyleSheet.create({
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  time: { fontFamily: theme.ff.bodySemi, fontSize: 14, color: theme.color.text },
})
