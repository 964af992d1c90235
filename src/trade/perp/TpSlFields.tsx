import { View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { CheckRow } from '../../ui/CheckRow'
import { NumberField } from './NumberField'

type TriggerField = 'takeProfit' | 'stopLoss'

type PricesProps = {
  /** Translated labels of the two fields. */
  names: Record<TriggerField, string>
  field: (name: TriggerField) => { value: string; onChange: (text: string) => void }
  editable?: boolean
}

/** Fields for the take-profit and the stop-loss price. */
export function TpSlPrices({ names, field, editable }: PricesProps) {
  return (
    <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: 8 }}>
      {(['takeProfit', 'stopLoss'] as const).map((name) => (
        <NumberField
          key={name}
          labelled
          placeholder="0.0"
          name={names[name]}
          {...field(name)}
          editable={editable}
          testID={name}
          style={{ flex: 1, minWidth: 80 }} // fits six digits; wraps on small phones
        />
      ))}
    </View>
  )
}

type Props = Omit<PricesProps, 'names'> & { on: boolean; onToggle: (on: boolean) => void }

/** The same fields for a new order, behind a checkbox. */
export function TpSlFields({ on, onToggle, ...prices }: Props) {
  const t = useT()
  return (
    <View style={{ gap: 8 }}>
      <CheckRow label={t('止盈/止损')} on={on} onToggle={onToggle} />
      {on && <TpSlPrices names={{ takeProfit: t('止盈'), stopLoss: t('止损') }} {...prices} />}
    </View>
  )
}
