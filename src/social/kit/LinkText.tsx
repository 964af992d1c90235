/*
 * Renders a bold blue label that acts as a button, with a touch area reaching 6 points beyond it.
 */
import { Pressable } from 'react-native'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'

type Props = { label: string; onPress: () => void }

export const LinkText = ({ label, onPress }: Props) => (
  <Pressable role="button" hitSlop={6} onPress={onPress}>
    <Text style={{ fontSize: 13, fontWeight: '700', color: theme.color.blueInk }}>{label}</Text>
  </Pressable>
)
