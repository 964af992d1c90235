import { View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { CheckRow } from '../../ui/CheckRow'
import { NumberField } from './NumberField'

type Props = {
  on: boolean
  onToggle: (on: boolean) => void
  takeProfit: string
  stopLoss: string
  onChange: (field: 'takeProfit' | 'stopLoss', text: string) => void
}

/** The prices at which a new position is to close by itself, if the user wants any. */
export function GuardFields({ on, onToggle, takeProfit, stopLoss, onChange }: Props) {
  const t = useT()
  return (
    <View style={{ gap: 8 }}>
      <CheckRow label={t('止盈/止损')} on={on} onToggle={onToggle} />
      {on && (
        <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: 8 }}>
          <NumberField
            labelled
            placeholder="0.0"
            name={t('止盈')}
            value={takeProfit}
            onChange={(text) => onChange('takeProfit', text)}
            style={price}
          />
          <NumberField
            labelled
            placeholder="0.0"
            name={t('止损')}
            value={stopLoss}
            onChange={(text) => onChange('stopLoss', text)}
            style={price}
          />
        </View>
      )}
    </View>
  )
}

const price = { flex: 1, minWidth: 80 } // six digits; on small phones one stands below the other
