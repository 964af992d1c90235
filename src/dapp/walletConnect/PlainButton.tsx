import { Pressable } from 'react-native'
import { Text } from '../../ui/Text'
import { S } from '../../ui/theme'
import { useTradeColors } from '../../ui/tradePalette'

type Props = { label: string; disabled?: boolean; onPress: () => void }

export function PlainButton({ label, disabled, onPress }: Props) {
  const { surface } = useTradeColors()
  return (
    <Pressable
      style={[S.btn, { backgroundColor: surface }, disabled && S.btnDisabled]}
      disabled={disabled}
      onPress={onPress}
      accessibilityRole="button"
    >
      <Text style={S.btnGhostText}>{label}</Text>
    </Pressable>
  )
}
