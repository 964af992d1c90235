import * as Clipboard from 'expo-clipboard'
import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'
import { TR, useTradeColors } from '../../ui/tradePalette'

type Props = {
  label: string
  value: string
  warn?: boolean
  /** The app's own sentences read as such; an address is there to be compared and copied. */
  form?: 'sentence' | 'address' | 'data'
  /** A short remark under the value, such as whose address it is. */
  tag?: string
  /** Stands at the end of the label's line. */
  action?: ReactNode
}

/** What pages write at greater length gets a box of its own, and is never cut. */
const MAX_LINE = 46

/** Signs that turn the reading direction: with them a page could show another text than it gets signed. */
const TURNING = /[\u202a-\u202e\u2066-\u2069]/g

/** One labelled fact of a request. */
export function DetailRow({ label, value, warn, form, tag, action }: Props) {
  const t = useT()
  const tc = useTradeColors()
  const isAddress = form === 'address'
  const isBoxed = !form && (value.length > MAX_LINE || value.includes('\n'))

  return (
    <View style={[styles.row, { borderBottomColor: tc.segTrack }]}>
      <View style={styles.head}>
        <Text style={{ flex: 1, fontSize: 13, color: tc.sub }}>{label}</Text>
        {action}
        {isAddress && (
          <Pressable
            role="button"
            aria-label={t('复制')}
            hitSlop={10}
            onPress={() => void Clipboard.setStringAsync(value).catch(() => {})} // it can be selected
          >
            <Icon name="copy" size={15} color={tc.faint} />
          </Pressable>
        )}
      </View>
      <View style={isBoxed && [styles.box, { backgroundColor: tc.inputBg }]}>
        <Text
          selectable
          style={[
            styles.value,
            { color: tc.text },
            (isBoxed || isAddress || form === 'data') && styles.code,
            warn && { color: tc.sell, fontWeight: '700' },
          ]}
        >
          {value.replace(TURNING, '�')}
        </Text>
      </View>
      {!!tag && (
        <View style={[styles.tag, { backgroundColor: tc.chipBg }]}>
          <Text style={{ fontSize: 12, fontWeight: '700', color: tc.chipText }}>{tag}</Text>
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { gap: 4, paddingVertical: 11, borderBottomWidth: 1 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  value: { fontSize: 15, lineHeight: 21 },
  code: { fontFamily: theme.ff.mono, fontSize: 12, lineHeight: 18 },
  box: { padding: 10, borderRadius: TR.radius.sm },
  tag: {
    alignSelf: 'flex-start',
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderRadius: TR.radius.sm,
  },
})
