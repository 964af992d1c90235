import { Pressable } from 'react-native'
import { Icon, type IconName } from '../../ui/Icon'

type Props = {
  icon: IconName
  /** Translated. */
  label: string
  onPress: () => void
}

/** A button at the end of a screen's `SubHeader`. */
export function HeaderIcon({ icon, label, onPress }: Props) {
  return (
    <Pressable role="button" aria-label={label} hitSlop={10} onPress={onPress}>
      <Icon name={icon} />
    </Pressable>
  )
}
