import { memo } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { balanceFigure } from '../../format/amounts'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { TR, useTradeColors } from '../../ui/tradePalette'
import { isStableSymbol } from '../../wallet/config/clientConfig'
import { isPositive, shareOf } from './amountEntry'

type Props = { symbol?: string; spendable: string; onFill: (amount: string) => void }

const DOLLARS = ['100', '500', '1000']
const PERCENTS = [25, 50, 75]

/** Usual amounts at one tap: round sums of dollar coins, shares of everything else. */
export const QuickAmounts = memo(function QuickAmounts({ symbol, spendable, onFill }: Props) {
  const t = useT()
  const tc = useTradeColors()
  const share = (percent: number) => () => {
    const amount = shareOf(spendable, percent)
    if (isPositive(amount)) onFill(amount)
  }
  const choices = isStableSymbol(symbol)
    ? DOLLARS.map((sum) => ({ label: `$${balanceFigure(sum)}`, fill: () => onFill(sum) }))
    : PERCENTS.map((percent) => ({ label: `${percent}%`, fill: share(percent) }))

  return (
    <View style={styles.row}>
      {[...choices, { label: t('最大'), fill: share(100) }].map(({ label, fill }) => (
        <Pressable
          key={label}
          role="button"
          hitSlop={{ top: 5, bottom: 5 }}
          onPress={fill}
          style={({ pressed }) => [
            styles.button,
            { backgroundColor: tc.chipBg },
            pressed && { opacity: 0.7 },
          ]}
        >
          <Text
            numberOfLines={1}
            adjustsFontSizeToFit
            minimumFontScale={0.7}
            style={[styles.label, { color: tc.chipText }]}
          >
            {label}
          </Text>
        </Pressable>
      ))}
    </View>
  )
})

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 8, marginTop: 10, marginBottom: 4 },
  button: {
    flex: 1,
    height: 34,
    borderRadius: TR.radius.chip,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 4,
  },
  label: { fontSize: 13, fontWeight: '700' },
})
