/*
 * Draws a decimal input with an optional label above and an optional unit behind it. It holds no
 * state: the caller passes the text in and receives each edit unfiltered. A decimal keypad does
 * not stop pasted letters, so cleaning and parsing are up to the caller.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { Text } from '../../ui/Text'
import { TextInput } from '../../ui/TextInput'
import { inRow } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'

type Props = {
  /** Names the number. Also the placeholder, unless there is another one. */
  name: string
  value: string
  onChange: (text: string) => void
  placeholder?: string
  /**
   * Stands after the input. An empty string shows nothing.
   */
  unit?: string
  /** Shows the name above the field. */
  labelled?: boolean
  editable?: boolean
  testID?: string
  style?: StyleProp<ViewStyle>
}

/**
 * The name is the accessibility label even when no visible label is drawn. The placeholder falls
 * back to it only when left out; an empty string stays empty.
 */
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
  return (
    <View style={style}>
      {labelled && <Text style={styles.label}>{name}</Text>}
      <View style={[styles.field, { backgroundColor: tc.inputBg }]}>
        <TextInput
          testID={testID}
          aria-label={name}
          keyboardType="decimal-pad"
          placeholder={placeholder}
          placeholderTextColor={tc.sub}
          editable={editable}
          value={value}
          onChangeText={onChange}
          style={styles.input}
        />
        {!!unit && <Text style={styles.unit}>{unit}</Text>}
      </View>
    </View>
  )
}

/**
 * The zero minWidth lets the input shrink, so a long number does not push the unit out of the
 * field.
 */
const styles = StyleSheet.create({
  label: { fontSize: 12, marginBottom: 4, color: tc.sub },
  field: { ...inRow, height: 44, paddingHorizontal: 10, gap: 6, borderRadius: TR.radius.sm },
  input: { flex: 1, minWidth: 0, height: '100%', fontSize: 15, fontWeight: '600', color: tc.text },
  unit: { fontSize: 12, color: tc.sub },
})
