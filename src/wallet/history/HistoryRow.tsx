/*
 * Draws one line of the history, either a day heading or a transaction. `HistoryLine` chooses
 * between them. For a transaction, the texts come from the functions in `rowTexts`, and the row
 * adds the icon, the status, the colours and the clock time. The rows of a day look like one card
 * because `isFirst` and `isLast`, set by `toLines`, decide which corners are round.
 */
import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { ChainLogo } from '../../chains/logos/ChainLogo'
import { formatClock } from '../../format/times'
import { useT } from '../../i18n/i18n'
import { Icon, type IconName } from '../../ui/Icon'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { disc, inRow } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'
import type { ListedTx } from '../records/txRecords'
import { UnverifiedTag } from '../UnverifiedTag'
import type { Line } from './listing'
import { amountLines, rowPlace, rowTitle } from './rowTexts'

/**
 * Plain payments have no entry here, so they fall back to an arrow icon chosen by direction.
 */
const ICONS: Record<string, IconName> = {
  swap: 'swap',
  bridge: 'bridge',
  approval: 'doc',
  contract: 'doc',
}

/** Labels of the status. Confirmed transactions have none. */
const STATES: Record<string, { label: string; color: 'sell' | 'link' } | undefined> = {
  pending: { label: '确认中', color: 'link' },
  refused: { label: '被拒绝', color: 'sell' },
  failed: { label: '失败', color: 'sell' },
}

type Props = {
  tx: ListedTx
  isFirst: boolean
  isLast: boolean
  onOpen: (tx: ListedTx) => void
}

const HistoryRow = memo(function HistoryRow({ tx, isFirst, isLast, onOpen }: Props) {
  const t = useT()
  const incoming = tx.direction === 'in'
  // Either field is enough to give the circle and its icon the gain colours.
  const isGain = incoming || tx.category === 'in'
  const state = STATES[tx.status]
  // One colour for each tone that `amountLines` can return. The tone also sets the size below:
  // "quiet" lines use the small font.
  const colors = { gain: tc.buy, plain: tc.text, quiet: tc.sub }

  // The tag needs an explicit `false`, so a record without a `verified` value shows none.
  // `!!tx.ts` matters for a time of 0: `0 && …` would yield the number itself, and React Native
  // throws on a bare number outside a `Text`.
  return (
    <Touch
      onPress={() => onOpen(tx)}
      testID="history-row"
      style={[
        styles.row,
        { backgroundColor: tc.card, borderBottomColor: tc.segTrack },
        isFirst && styles.first,
        isLast && styles.last,
      ]}
    >
      <View style={[styles.circle, { backgroundColor: isGain ? tc.safeBg : tc.chipBg }]}>
        <Icon
          name={ICONS[tx.category] ?? (incoming ? 'receive' : 'send')}
          size={18}
          color={isGain ? tc.buy : tc.link}
        />
        <View style={styles.network}>
          <ChainLogo chainKey={tx.chain} size={17} border />
        </View>
      </View>
      <View style={styles.texts}>
        <Text numberOfLines={2} style={styles.title}>
          {rowTitle(tx, t)}
        </Text>
        <View style={styles.place}>
          {tx.verified === false && <UnverifiedTag />}
          {state && (
            <OneLine style={[styles.small, styles.state, { color: tc[state.color] }]}>
              {t(state.label)}
            </OneLine>
          )}
          <Text numberOfLines={2} style={[styles.small, { flexShrink: 1, color: tc.sub }]}>
            {rowPlace(tx, t)}
          </Text>
        </View>
      </View>
      <View style={styles.amounts}>
        {amountLines(tx, t).map(({ text, tone }, index) => (
          <OneLine
            key={index}
            style={[tone === 'quiet' ? styles.small : styles.amount, { color: colors[tone] }]}
          >
            {text}
          </OneLine>
        ))}
        {!!tx.ts && (
          <Text style={[styles.small, { color: tc.sub }]}>{formatClock(new Date(tx.ts))}</Text>
        )}
      </View>
    </Touch>
  )
})

/** A day, or one of its transactions. */
export function HistoryLine({ line, onOpen }: { line: Line; onOpen: (tx: ListedTx) => void }) {
  // Lines carry no kind field. The presence of `day` tells the two shapes apart and narrows the
  // type for the return below.
  if ('day' in line) return <Text style={[styles.day, { color: tc.sub }]}>{line.day}</Text>
  // Passes the fields one by one, not the line. `toLines` builds new line objects on each run, and
  // as a prop such an object would defeat the shallow comparison of `memo`.
  return <HistoryRow tx={line.tx} isFirst={line.isFirst} isLast={line.isLast} onOpen={onOpen} />
}

/**
 * `last` must come after `row` in the style array, because its border width of 0 overrides the
 * divider of 1. `amounts` is capped at 45% so that long figures leave room for the title. `end`
 * places the chain logo by writing direction, so it changes sides in right-to-left layouts.
 */
const styles = StyleSheet.create({
  day: { marginHorizontal: 4, paddingTop: 14, paddingBottom: 8, fontSize: 13, fontWeight: '600' },
  row: {
    ...inRow,
    gap: 12,
    minHeight: 66,
    paddingHorizontal: 14,
    paddingVertical: 12,
    borderBottomWidth: 1,
  },
  first: { borderTopLeftRadius: TR.radius.card, borderTopRightRadius: TR.radius.card },
  last: {
    borderBottomWidth: 0,
    borderBottomLeftRadius: TR.radius.card,
    borderBottomRightRadius: TR.radius.card,
  },
  circle: disc(38),
  network: { position: 'absolute', end: -4, bottom: -4 },
  texts: { flex: 1, gap: 3 },
  title: { fontSize: 15, fontWeight: '600', color: tc.text },
  place: { ...inRow, flexWrap: 'wrap', columnGap: 6 },
  small: { fontSize: 13 },
  state: { flexShrink: 0 },
  amounts: { maxWidth: '45%', alignItems: 'flex-end', gap: 2 },
  amount: { fontSize: 14, fontWeight: '600' },
})
