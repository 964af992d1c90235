import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { useTradeColors } from '../../ui/tradePalette'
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
      <Checkbox label={t('止盈/止损')} on={on} onToggle={onToggle} />
      {on && (
        <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: 8 }}>
          <NumberField
            labelled
            placeholder="0.0"
            name={t('止盈')}
            value={takeProfit}
            onChange={(text) => onChange('takeProfit', text)}
            style={styles.price}
          />
          <NumberField
            labelled
            placeholder="0.0"
            name={t('止损')}
            value={stopLoss}
            onChange={(text) => onChange('stopLoss', text)}
            style={styles.price}
          />
        </View>
      )}
    </View>
  )
}

type CheckboxProps = { label: string; on: boolean; onToggle: (on: boolean) => void }

export function Checkbox({ label, on, onToggle }: CheckboxProps) {
  const tc = useTradeColors()
  return (
    <Pressable role="checkbox" aria-checked={on} onPress={() => onToggle(!on)} style={styles.row}>
      <View
        style={[
          styles.box,
          { borderColor: tc.sub },
          on && { borderColor: tc.link, backgroundColor: tc.btnBlue },
        ]}
      >
        {on && <Icon name="check" size={12} color={tc.onBlue} />}
      </View>
      <Text style={{ flexShrink: 1, fontSize: 13, color: tc.sub }}>{label}</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  price: { flex: 1, minWidth: 80 }, // six digits; on small phones one stands below the other
  row: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 28 },
  box: {
    width: 18,
    height: 18,
    borderWidth: 1.5,
    borderRadius: 5,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
