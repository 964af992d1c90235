/*
 * Offers a few suggested start times as chips, plus one that opens the sheet for any other time.
 * The parent owns the chosen time; the chip to highlight is derived by comparing that time with
 * the stored suggestions.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { formatShortDateTime } from '../../format/times'
import { useT } from '../../i18n/i18n'
import { ChoiceChips } from '../../ui/ChoiceChips'
import { Text } from '../../ui/Text'
import { color, ff } from '../../ui/theme'
import { useToday } from '../../ui/useNow'
import { TimeSheet } from './TimeSheet'
import { suggestedTimes } from './times'

type Props = {
  /** Unix seconds. */
  time: number | null
  onChange: (time: number) => void
}

/**
 * Serves both as the chip's key and as its source text, so it must differ from the labels of the
 * suggestions.
 */
const CUSTOM = '自定义'

/** Selects when the room opens. */
export function TimeField({ time, onChange }: Props) {
  const t = useT()
  const today = useToday()
  const [isOpen, setOpen] = useState(false)
  // Keeps the suggested times stable, so that the selected one can be recognised.
  const [suggestions, setSuggestions] = useState(() => suggestedTimes(new Date()))

  const choose = (key: string) => {
    // Opening the sheet changes nothing yet. The time is reported when the sheet confirms, so
    // closing it keeps the earlier choice.
    if (key === CUSTOM) return setOpen(true)
    // Relative times count from the tap, not from the first render: with the form opened at 18:00
    // and the chip tapped at 18:10, "1小时后" gives 19:10. The new list must be stored too, or the
    // reported time would match no suggestion and the custom chip would light up.
    const updated = suggestedTimes(new Date())
    setSuggestions(updated)
    const suggestion = updated.find(({ label }) => label === key)
    if (suggestion) onChange(suggestion.time)
  }

  return (
    <View style={{ gap: 10 }}>
      <ChoiceChips
        label={t('预约时间')}
        options={[...suggestions.map(({ label }) => label), CUSTOM].map((key) => ({
          key,
          label: t(key),
        }))}
        chosen={
          time
            ? (suggestions.find((suggestion) => suggestion.time === time)?.label ?? CUSTOM)
            : null
        }
        onChoose={choose}
      />
      {!!time && (
        <Text style={styles.time} testID="scheduled-time">
          {`${t('预约时间')}: ${formatShortDateTime(new Date(time * 1000), today)}`}
        </Text>
      )}
      <TimeSheet visible={isOpen} time={time} onClose={() => setOpen(false)} onChoose={onChange} />
    </View>
  )
}

const styles = StyleSheet.create({
  time: { fontFamily: ff.bodySemi, fontSize: 14, color: color.text },
})
