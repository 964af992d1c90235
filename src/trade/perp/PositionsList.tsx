/*
 * Lists the open positions as cards and hosts the one sheet that a card can open, either for
 * closing the position or for its TP/SL prices. A card only reports which button was pressed; the
 * list stores the sheet component together with the position and renders it once, below the cards.
 * Position figures come from the `positions` prop on each render, so cards and an open sheet
 * follow new data alike.
 */
import { StyleSheet, View } from 'react-native'
import { formatNumber, formatPercent, formatSignedPercent, signed } from '../../format/figures'
import { useT } from '../../i18n/i18n'
import { EmptyState } from '../../ui/EmptyState'
import { Text } from '../../ui/Text'
import { gainColor, inRow } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'
import { GradientButton } from '../../ui/walletKit'
import type { PerpPosition, PerpTrigger } from '../exchange/records'
import { useOpened } from '../useOpened'
import { ClosePositionSheet } from './ClosePositionSheet'
import { Stat } from './cells'
import { tpSlOrdersOf } from './closePosition'
import { PositionTpSlSheet } from './PositionTpSlSheet'
import { asTyped, priceText } from './priceText'

type Props = {
  positions: PerpPosition[]
  /** Missing while it is loading. */
  triggers?: PerpTrigger[]
  reload: () => void
}

export function PositionsList({ positions, triggers, reload }: Props) {
  const t = useT()
  // Stores the component itself, so one place renders both sheets. This requires PositionTpSlSheet
  // and ClosePositionSheet to accept the same props.
  const { opened, open, close } = useOpened<{
    Sheet: typeof ClosePositionSheet
    of: PerpPosition
  }>()
  // Both are undefined until a sheet is first opened. `of` is the position as it was at the press;
  // below it serves to find the current one by symbol and side, and stands in once that position
  // is no longer in the list, for instance after it was closed.
  const { Sheet, of } = opened?.subject ?? {}
  // An open sheet also shows the latest figures.
  const position =
    positions.find(({ symbol, side }) => symbol === of?.symbol && side === of.side) ?? of

  // Symbol and side together form the key, as one symbol can have a long and a short position. The
  // sheet is keyed by `opened.number`, so a new number mounts it afresh and drops what was typed
  // before. `triggers &&` passes undefined on, which a card must be able to tell from an empty
  // list.
  return (
    <View>
      {!positions.length && <EmptyState text={t('暂无持仓')} />}
      {positions.map((each) => (
        <PositionCard
          key={each.symbol + each.side}
          position={each}
          tpSlOrders={triggers && tpSlOrdersOf(each, triggers)}
          onSetTpSl={() => open({ Sheet: PositionTpSlSheet, of: each })}
          onClose={() => open({ Sheet: ClosePositionSheet, of: each })}
        />
      ))}
      {Sheet && position && (
        <Sheet
          key={opened?.number}
          visible={!!opened?.visible}
          position={position}
          onClose={close}
          reload={reload}
        />
      )}
    </View>
  )
}

type CardProps = {
  position: PerpPosition
  /** Missing while it is loading. */
  tpSlOrders?: PerpTrigger[]
  onSetTpSl: () => void
  onClose: () => void
}

/**
 * Purely a view of one position: all values are derived on render and both actions go to the list.
 * Unknown profit and return become '--' so that they can't be mistaken for 0.
 */
function PositionCard({ position, tpSlOrders, onSetTpSl, onClose }: CardProps) {
  const t = useT()
  const { symbol, side, leverage, qty, margin, notional, unrealizedPnl: pnl, roe } = position
  const isLong = side === 'long'
  const pnlText = pnl === null ? '--' : signed(pnl)
  // `roe` is a fraction, so 0.125 is passed on as 12.5.
  const roeText = roe === null ? '--' : formatSignedPercent(roe * 100)
  // The exchange's own ratio wins, even if it is 0, because `??` only replaces null and undefined.
  // Otherwise a margin of 50 on a notional of 1000 gives 0.05. Without a positive margin or with
  // no notional the result is null, which also avoids dividing by 0.
  const marginRatio = position.marginRatio ?? (margin > 0 && notional ? margin / notional : null)
  const price = (value: number | null) => priceText(symbol, value)
  // Tells three cases apart: '--' while the orders are loading, '—' when there are none of this
  // kind, and otherwise all prices joined, as in 90 · 95. The dash works because joining an empty
  // list gives an empty, falsy text.
  const triggerPrices = (wantedKind: PerpTrigger['kind']) => {
    const prices = tpSlOrders?.flatMap(({ kind, triggerPx }) =>
      kind === wantedKind ? triggerPx : [],
    )
    return prices ? prices.map(asTyped).join(' · ') || '—' : '--'
  }

  // The colours of profit and return are taken from the formatted texts, so they match what is
  // displayed. The blank Stat fills the third place in the row of trigger prices, like the rows
  // above.
  return (
    <View style={[styles.card, { backgroundColor: tc.surface }]} testID={`position-${symbol}`}>
      <View style={styles.row}>
        <Text style={styles.symbol}>{symbol}</Text>
        <Text
          style={[
            styles.tag,
            isLong
              ? { color: tc.buyOnTint, backgroundColor: tc.buyTint }
              : { color: tc.sellOnTint, backgroundColor: tc.sellTint },
          ]}
        >
          {`${t(isLong ? '多' : '空')}${leverage === null ? '' : ` ${leverage}x`}`}
        </Text>
        <Text style={[styles.tag, { color: tc.sub, backgroundColor: tc.inputBg }]}>
          {t('全仓')}
        </Text>
      </View>
      <View style={styles.row}>
        <Stat big label={`${t('未实现盈亏')} (USDC)`} value={pnlText} color={gainColor(pnlText)} />
        <Stat big label="ROE" value={roeText} color={gainColor(roeText)} />
      </View>
      <View style={styles.row}>
        <Stat label={t('数量')} value={formatNumber(qty, 6)} />
        <Stat label={t('保证金')} value={formatNumber(margin, 2)} />
        <Stat label={t('保证金率')} value={formatPercent(marginRatio)} />
      </View>
      <View style={styles.row}>
        <Stat label={t('开仓价')} value={price(position.entryPx)} />
        <Stat label={t('标记价')} value={price(position.markPx)} />
        <Stat label={t('强平价')} value={price(position.liqPrice)} color={tc.sell} />
      </View>
      <View style={styles.row}>
        <Stat label={t('止盈价')} value={triggerPrices('tp')} />
        <Stat label={t('止损价')} value={triggerPrices('sl')} />
        <Stat label="" value="" />
      </View>
      <View style={styles.row}>
        <GradientButton
          label={t('止盈/止损')}
          tone="quiet"
          height={40}
          onPress={onSetTpSl}
          style={styles.button}
        />
        <GradientButton
          label={t('平仓')}
          tone="quietSell"
          height={40}
          onPress={onClose}
          style={styles.button}
          testID={`close-${symbol}`}
        />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  card: { borderRadius: TR.radius.card, padding: 14, gap: 12, marginTop: 12 },
  row: { ...inRow, gap: 8 },
  symbol: { fontSize: 18, fontWeight: '800' },
  /** The longer text gets more space. */
  button: { flexGrow: 1, flexShrink: 1 },
  tag: {
    fontSize: 12,
    fontWeight: '700',
    paddingHorizontal: 7,
    paddingVertical: 2,
    borderRadius: TR.radius.sm,
    overflow: 'hidden',
  },
})
