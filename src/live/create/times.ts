/** Unix seconds of a local time; days and hours beyond a month or day carry over. */
const at = (day: Date, daysLater: number, hour: number, minute = 0) =>
  new Date(day.getFullYear(), day.getMonth(), day.getDate() + daysLater, hour, minute).getTime() /
  1000

const secondsOf = (date: Date) => Math.floor(date.getTime() / 1000)

/** The minimum time between now and a scheduled room. */
export const MIN_AHEAD_SEC = 60

/** Suggested times. The labels are source texts. */
export function suggestedTimes(now: Date) {
  const tonight = at(now, 0, 20)
  return [
    { label: '1小时后', time: secondsOf(now) + 3600 },
    { label: '3小时后', time: secondsOf(now) + 10_800 },
    { label: '今晚20点', time: tonight > secondsOf(now) ? tonight : at(now, 1, 20) },
    { label: '明天20点', time: at(now, 1, 20) },
  ]
}

/** The position of the time picker: days from today, hour, and minute in steps of five. */
type PickerTime = { day: number; hour: number; minute: number }

export const timeOf = ({ day, hour, minute }: PickerTime, now: Date) => at(now, day, hour, minute)

/** Returns the initial position of the time picker. A time in the past is ignored. */
export function pickerTime(time: number | null, now: Date): PickerTime {
  const start = new Date(Math.max(time ?? secondsOf(now) + 3600, secondsOf(now)) * 1000)
  const day = Math.round((at(start, 0, 0) - at(now, 0, 0)) / 86_400)
  return { day, hour: start.getHours(), minute: Math.floor(start.getMinutes() / 5) * 5 }
}
