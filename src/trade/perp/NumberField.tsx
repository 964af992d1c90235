import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { Text } from '../../ui/Text'
import { TextInput } from '../../ui/TextInput'
import { TR, useTradeColors } from '../../ui/tradePalette'

type Props = {
  /** What the number is; stands in the empty field unless there is a placeholder. */
  name: string
  value: string
  onChange: (text: string) => void
  placeholder?: string
  unit?: string
  /** The name stands above the field. */
  labelled?: boolean
  editable?: boolean
  testID?: string
  style?: StyleProp<ViewStyle>
}

export function NumberField({
  name,
  value,
  onChange,
  placeholder = name,
  unit,
  labelled,
  editable,
  testID,
  style,
}: Props) {
  const tc = useTradeColors()
  return (
    <View style={style}>
      {labelled && <Text style={[styles.label, { color: tc.sub }]}>{name}</Text>}
      <View style={[styles.field, { backgroundColor: tc.inputBg }]}>
        <TextInput
          testID={testID}
          accessibilityLabel={name}
          keyboardType="decimal-pad"
          placeholder={placeholder}
          placeholderTextColor={tc.sub}
          editable={editable}
          value={value}
          onChangeText={onChange}
          style={[styles.input, { color: tc.text }]}
        />
        {!!unit && <Text style={[styles.unit, { color: tc.sub }]}>{unit}</Text>}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  label: { fontSize: 12, marginBottom: 4 },
  field: {
    flexDirection: 'row',
    alignItems: 'center',
    height: 44,
    paddingHorizontal: 10,
    gap: 6,
    borderRadius: TR.radius.sm,
  },
  input: { flex: 1, minWidth: 0, height: '100%', fontSize: 15, fontWeight: '600' },
  unit: { fontSize: 12 },
})
