/*
 * Draws a search box with an icon in front of a text input. The caller holds the text and gets
 * each change through onChange.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { Icon, type IconName } from '../../ui/Icon'
import { TextInput } from '../../ui/TextInput'
import { useTradeColors } from '../../ui/tradePalette'

type Props = {
  value: string
  onChange: (text: string) => void
  /**
   * Also the accessible name of the input, which has no visible label.
   */
  placeholder: string
  icon?: IconName
  /**
   * Applied last to the outer box, so it can override the margins and the background.
   */
  style?: StyleProp<ViewStyle>
}

export function SearchField({ value, onChange, placeholder, icon = 'search', style }: Props) {
  // Colours come from a hook and are therefore set during rendering; the stylesheet holds only the
  // layout.
  const tc = useTradeColors()
  return (
    <View style={[styles.field, { backgroundColor: tc.inputBg }, style]}>
      <Icon name={icon} size={18} color={tc.sub} />
      <TextInput
        value={value}
        onChangeText={onChange}
        placeholder={placeholder}
        placeholderTextColor={tc.sub}
        aria-label={placeholder}
        autoCapitalize="none"
        autoCorrect={false}
        clearButtonMode="while-editing"
        returnKeyType="search"
        style={[styles.input, { color: tc.text }]}
      />
    </View>
  )
}

/**
 * A minimum width of 0 lets the input shrink within the row instead of pushing past its edge.
 */
const styles = StyleSheet.create({
  field: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    height: 46,
    borderRadius: 14,
    paddingHorizontal: 14,
    marginHorizontal: 20,
  },
  input: { flex: 1, minWidth: 0, height: '100%', fontSize: 15 },
})
