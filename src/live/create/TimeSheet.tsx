/*
 * Lets the user compose a start time from three scrolling rows of day, hour and minute. `Clock`
 * keeps the position as a draft, and `timeOf` turns it into Unix seconds for the preview and the
 * final check. The parent hears of the time on confirmation, before the sheet is closed.
 */
import { useRef, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { formatDay, formatShortDateTime, twoDigits } from '../../format/times'
import { useT } from '../../i18n/i18n'
import { ChoiceChips } from '../../ui/ChoiceChips'
import { showMessage } from '../../ui/dialogs'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { color, ff, S } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { MIN_AHEAD_SEC, pickerTime, timeOf } from './times'

const DAYS = 30

type Choice = {
  /** Unix seconds. */
  time: number | null
  onClose: () => void
  onChoose: (time: number) => void
}

/** Selects any time within the next month. */
export function TimeSheet({ visible, ...choice }: Choice & { visible: boolean }) {
  const t = useT()
  return (
    <Sheet visible={visible} onClose={choice.onClose} title={t('选择开播时间')}>
      <Clock {...choice} />
    </Sheet>
  )
}

function Clock({ time: initial, onClose, onChoose }: Choice) {
  const t = useT()
  // Fixed for the life of the component, because `day` is an offset from this date. With a moving
  // clock, day 1 would shift to another date at midnight while the sheet is open.
  const [now] = useState(() => new Date())
  // `pickerTime` rounds minutes down to a multiple of five, so the start position matches a chip:
  // 9:07 becomes 9:05.
  const [time, setTime] = useState(() => pickerTime(initial, now))
  const picked = timeOf(time, now)

  const dayLabel = (day: number) => {
    if (day < 2) return t(day ? '明天' : '今天')
    // Builds the date through `timeOf` rather than by adding 86,400 seconds per day, which would
    // drift on days with a clock change.
    return formatDay(new Date(timeOf({ day, hour: 0, minute: 0 }, now) * 1000), now)
  }

  function confirm() {
    // Compares with the current time, not with `now`, since the sheet may have been open for a
    // while. The rows do offer past times: at 14:03, today 14:00 can be selected and is refused
    // here. The sheet then stays open for a correction.
    if (picked < Date.now() / 1000 + MIN_AHEAD_SEC)
      return void showMessage(t('预约时间需在 1 分钟之后'))
    onChoose(picked)
    onClose()
  }

  return (
    <View style={{ gap: 14 }}>
      <Row
        label={t('日期')}
        values={range(DAYS)}
        chosen={time.day}
        text={dayLabel}
        onChoose={(day) => setTime({ ...time, day })}
      />
      <Row
        label={t('小时', '时间选择:小时')}
        values={range(24)}
        chosen={time.hour}
        text={twoDigits}
        onChoose={(hour) => setTime({ ...time, hour })}
      />
      <Row
        label={t('分钟', '时间选择:分钟')}
        values={range(60, 5)}
        chosen={time.minute}
        text={twoDigits}
        onChoose={(minute) => setTime({ ...time, minute })}
      />
      <Text style={styles.picked}>{formatShortDateTime(new Date(picked * 1000), now)}</Text>
      <GradientButton label={t('确定')} onPress={confirm} />
    </View>
  )
}

/**
 * Excludes `end`: `range(60, 5)` has 60 / 5 = 12 values, from 0 to 55. `end` should be a multiple
 * of `step`.
 */
const range = (end: number, step = 1) =>
  Array.from({ length: end / step }, (_, index) => index * step)

type RowProps = {
  label: string
  values: number[]
  chosen: number
  text: (value: number) => string
  onChoose: (value: number) => void
}

function Row({ label, values, chosen, text, onChoose }: RowProps) {
  const row = useRef<ScrollView>(null)
  // The share of the row that lies before the initial choice, kept from the first render so that
  // later taps don't move the scroll target. Hour 12 of 24 gives 0.5; in a row 1200 wide,
  // `showFirst` scrolls to 600 - 60 = 540, which leaves some earlier chips visible.
  const [first] = useState(() => values.indexOf(chosen) / values.length)
  // Scrolls to the initial choice.
  const showFirst = (width: number) =>
    row.current?.scrollTo({ x: width * first - 60, animated: false })

  return (
    <View>
      <Text style={S.label}>{label}</Text>
      <ScrollView
        ref={row}
        horizontal
        showsHorizontalScrollIndicator={false}
        onContentSizeChange={showFirst}
      >
        <ChoiceChips
          label={label}
          options={values.map((value) => ({ key: String(value), label: text(value) }))}
          chosen={String(chosen)}
          onChoose={(value) => onChoose(Number(value))}
        />
      </ScrollView>
    </View>
  )
}

const styles = StyleSheet.create({
  picked: { textAlign: 'center', fontFamily: ff.display, fontSize: 22, color: color.text },
})
