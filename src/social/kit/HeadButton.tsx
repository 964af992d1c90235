import { Pressable } from 'react-native'
import { Icon, type IconName } from '../../ui/Icon'
import { useTheme } from '../../ui/theme'

type Props = { icon: IconName; label: string; onPress: () => void }

/** A quiet icon at the end of a card's head. */
export function HeadButton({ icon, label, onPress }: Props) {
  const { color } = useTheme()
  return (
    <Pressable role="button" aria-label={label} onPress={onPress} style={area}>
      <Icon name={icon} size={18} color={color.muted} />
    </Pressable>
  )
}

/** Room for a finger, most of it beside the head. */
const area = { padding: 8, marginTop: -8, marginEnd: -8, marginBottom: -6 }
