import { StyleSheet } from 'react-native'
import { Icon, type IconName } from './Icon'
import { Text } from './Text'
import { Touch } from './Touch'
import { ff, inRow, theme } from './theme'
import { useSingleTap } from './useSingleTap'

type Props = {
  label: string
  onPress: () => void
  disabled?: boolean
  /** Grey, for rarely used actions. */
  quiet?: boolean
  /** For links within a text: the touch area is enlarged without changing the layout. */
  small?: boolean
  icon?: IconName
  testID?: string
}

/** A text button, below the main button or instead of one. */
export function LinkButton({ label, onPress, disabled, quiet, small, icon, testID }: Props) {
  const press = useSingleTap(onPress)
  const color = disabled || quiet ? theme.color.muted : theme.color.blueInk
  return (
    <Touch
      onPress={press}
      disabled={disabled}
      testID={testID}
      hitSlop={small ? 12 : undefined}
      style={[styles.words, !small && styles.area]}
    >
      <Text style={[styles.label, small && { fontSize: 13 }, { color }]}>{label}</Text>
      {icon && <Icon name={icon} size={15} color={color} />}
    </Touch>
  )
}

const styles = StyleSheet.create({
  words: { ...inRow, justifyContent: 'center', gap: 6 },
  area: { alignSelf: 'center', minHeight: 44, paddingVertical: 10 },
  label: { flexShrink: 1, fontFamily: ff.bodySemi, fontSize: 14, textAlign: 'center' },
})
