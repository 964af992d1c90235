import { StyleSheet, View } from 'react-native'
import { figure, fixed, isLoss, signed } from '../../format/figures'
import { dateAndClock } from '../../format/times'
import { fmtT, useT } from '../../i18n/i18n'
import { Note } from '../../ui/Note'
import { Text } from '../../ui/Text'
import { inRow } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import type { PerpFill } from '../exchange/records'
import { priceText } from './priceText'

export function FillsList({ fills }: { fills: PerpFill[] }) {
  const t = useT()
  if (!fills.length) return <Note text={t('暂无成交')} />
  return fills.map(({ id, symbol, side, qty, price, fee, ts, realizedPnl, liq }) => (
    <View key={id} style={styles.row}>
      <View style={{ flex: 1 }}>
        <Text style={[styles.title, liq && { color: tc.sell }]}>
          {[symbol, t(side === 'buy' ? '买入' : '卖出'), liq && t('强制平仓')]
            .filter(Boolean)
            .join(' · ')}
        </Text>
        <Text style={styles.detail}>
          {[
            `${figure(qty, 6)} @ ${priceText(symbol, price)}`,
            !!fee && fmtT(t('手续费 {fee}'), { fee: fixed(fee, 2) }),
            dateAndClock(new Date(ts)),
          ]
            .filter(Boolean)
            .join(' · ')}
        </Text>
      </View>
      {!!realizedPnl && (
        <Text style={[styles.title, { color: isLoss(signed(realizedPnl)) ? tc.sell : tc.buy }]}>
          {signed(realizedPnl)}
        </Text>
      )}
    </View>
  ))
}

const styles = StyleSheet.create({
  row: { ...inRow, gap: 12, paddingVertical: 11, borderBottomWidth: 1, borderColor: tc.segTrack },
  title: { fontSize: 14, fontWeight: '700' },
  detail: { fontSize: 12, marginTop: 3, color: tc.sub },
})
