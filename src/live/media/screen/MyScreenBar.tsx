/*
 * Shows how long the user has been sharing, and a button to stop. The texts are computed from the
 * current second, and in the last ten minutes the remaining time is added. The bar only announces
 * the end; it does not stop the share itself when the time runs out.
 */
import { StyleSheet, View } from 'react-native'
import { clockText } from '../../../format/times'
import { fmtT, useT } from '../../../i18n/i18n'
import { Text } from '../../../ui/Text'
import { Touch } from '../../../ui/Touch'
import { inRow } from '../../../ui/theme'
import { useNowSec } from '../../room/useNowSec'

type Props = {
  /** Unix seconds. */
  startedAt: number
  maxMinutes: number
  onStop: () => void
}

/** The remaining time from which the end of the share is announced. */
const WARNING_SEC = 600

/** Reminds users that they share their screen. */
export function MyScreenBar({ startedAt, maxMinutes, onStop }: Props) {
  const t = useT()
  // The device's clock may lag behind the start time; the elapsed time is then shown as 0.
  const elapsed = Math.max(0, useNowSec() - startedAt)
  const left = maxMinutes * 60 - elapsed
  // Rounded up and at least 1: with 120 minutes and 6,670 s elapsed, 530 s are left, shown as 9
  // minutes, and an overdue share still says 1.
  const minutes = Math.max(1, Math.ceil(left / 60))
  const parts = [
    t('你正在分享屏幕'),
    clockText(elapsed),
    ...(left < WARNING_SEC ? [fmtT(t('{m} 分钟后自动结束'), { m: minutes })] : []),
  ]
  return (
    <View style={styles.bar}>
      <View style={styles.dot} />
      <Text numberOfLines={2} style={styles.text}>
        {parts.join(' · ')}
      </Text>
      <Touch hitSlop={6} onPress={onStop} style={styles.stop}>
        <Text style={styles.stopText}>{t('停止分享')}</Text>
      </Touch>
    </View>
  )
}

const styles = StyleSheet.create({
  bar: {
    ...inRow,
    gap: 8,
    marginHorizontal: 14,
    marginBottom: 8,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: 14,
    backgroundColor: '#C81E3A',
  },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: '#fff' },
  text: { flex: 1, fontSize: 13, fontWeight: '600', color: '#fff' },
  stop: {
    paddingHorizontal: 12,
    paddingVertical: 6,
    borderRadius: 999,
    backgroundColor: 'rgba(255,255,255,0.24)',
  },
  stopText: { fontSize: 12, fontWeight: '600', color: '#fff' },
})
