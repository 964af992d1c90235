import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { isRTL } from '../../platform/layoutDirection'
import { copyText } from '../../ui/copyText'
import { IconButton } from '../../ui/IconButton'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { ff, inRow } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'
import type { Row } from './signRequest'

/** Characters. Longer texts of a site get their own box and are never cut. */
const MAX_LINE = 46
/** Characters of the transaction data that show at first. */
const MAX_DATA = 80

/**
 * Characters that change the reading direction. A site could use them to display another text than
 * it gets signed.
 */
const DIRECTION_MARKS = /[\u202a-\u202e\u2066-\u2069]/g

/** Long runs of blank characters could hide the rest of a text. */
const BLANK = /[\s\u115f\u1160\u2800\u3164\uffa0]{12,}/g

/** A labelled row of the sheet. */
export function DetailRow({ k: label, v: value, warn, form, tag }: Row) {
  const t = useT()
  const [showsAll, setShowsAll] = useState(false)
  const isBoxed = !form && (value.length > MAX_LINE || value.includes('\n'))
  const isLong = form === 'data' && value.length > MAX_DATA

  const isPlain = !form && !isBoxed
  const tagText = !!tag && (
    <Text style={[styles.tag, { color: warn ? tc.sell : tc.sub }]}>{tag}</Text>
  )

  return (
    <View style={[styles.row, isPlain && styles.beside, { borderBottomColor: tc.segTrack }]}>
      <View style={!isPlain && styles.head}>
        <Text style={{ flex: isPlain ? undefined : 1, fontSize: 13, color: tc.sub }}>{label}</Text>
        {isLong && (
          <LinkButton
            small
            label={t(showsAll ? '收起' : '展开')}
            onPress={() => setShowsAll(!showsAll)}
          />
        )}
      </View>
      {form === 'address' ? (
        <AddressValue address={value} warn={warn} />
      ) : (
        <View
          style={isBoxed ? [styles.box, { backgroundColor: tc.inputBg }] : isPlain && styles.end}
        >
          <Text
            selectable
            style={[
              styles.value,
              (isBoxed || form === 'data') && [styles.code, onTheLeft],
              warn && { color: tc.sell, fontWeight: '700' },
            ]}
          >
            {isLong && !showsAll
              ? `${value.slice(0, MAX_DATA - 1)}…`
              : value.replace(DIRECTION_MARKS, '�').replace(BLANK, '\n⋮\n')}
          </Text>
          {isPlain && tagText}
        </View>
      )}
      {!isPlain && tagText}
    </View>
  )
}

type Address = { address: string; warn?: boolean }

/** Characters of an address that fit on the smallest phones. */
const ADDRESS_LINE = 22

/** Shows a whole address in lines of equal length, so that both ends are easy to compare. */
export function AddressValue({ address, warn }: Address) {
  const t = useT()
  const lineCount = Math.ceil(address.length / ADDRESS_LINE)
  const size = Math.ceil(address.length / lineCount)
  const lines = Array.from({ length: lineCount }, (_, line) =>
    address.slice(line * size, (line + 1) * size),
  )
  return (
    <View style={styles.head}>
      <Text
        aria-label={address}
        style={[styles.code, styles.address, { color: warn ? tc.sell : tc.text }]}
      >
        {lines.join('\n')}
      </Text>
      <IconButton
        icon="copy"
        label={t('复制')}
        color={tc.faint}
        onPress={() => void copyText(address)}
      />
    </View>
  )
}

/** Keeps code left-aligned. Right-to-left layouts swap the sides of other texts. */
const onTheLeft = { textAlign: isRTL() ? 'right' : 'left' } as const

const styles = StyleSheet.create({
  row: { gap: 4, paddingVertical: 11, borderBottomWidth: 1 },
  // A value that doesn't fit beside its label moves below it.
  beside: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    columnGap: 16,
  },
  end: { flexShrink: 1, alignItems: 'flex-end', marginStart: 'auto' },
  head: { ...inRow, gap: 12 },
  value: { fontSize: 15, lineHeight: 21, color: tc.text },
  code: { fontFamily: ff.mono, fontSize: 12, lineHeight: 18 },
  address: { flex: 1 },
  box: { paddingHorizontal: 8, paddingVertical: 10, borderRadius: TR.radius.sm },
  tag: { fontSize: 13, lineHeight: 18, fontWeight: '600' },
})
