import { View } from 'react-native'
import { dispSym } from '../../chains/catalogue'
import { balanceFigure, costFigure } from '../../format/amounts'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { useTradeColors } from '../../ui/tradePalette'
import type { FeeEstimate } from '../fees/estimateFee'

export const feeText = ({ amount, symbol }: FeeEstimate): string =>
  `≈ ${costFigure(amount)} ${dispSym(symbol)}`

export function FeeNotice({ fee }: { fee: FeeEstimate | null }) {
  const t = useT()
  const tc = useTradeColors()
  if (!fee) return null
  const energy = fee.energy ? ` (${balanceFigure(fee.energy)} ${t('能量')})` : ''

  return (
    <View style={{ flexDirection: 'row', justifyContent: 'space-between', gap: 12 }}>
      <Text style={{ fontSize: 13, color: tc.sub }}>{t('网络手续费')}</Text>
      <Text style={{ flex: 1, textAlign: 'right', fontSize: 13, color: tc.text }} testID="send-fee">
        {feeText(fee) + energy}
      </Text>
    </View>
  )
}
