import type { ColorValue, ViewStyle } from 'react-native'
import { Icon, type IconName } from './Icon'
import { Touch } from './Touch'
import { theme } from './theme'

/** Minimum touch area. */
const ROOM = 44

type Props = {
  icon: IconName
  /** Translated. */
  label: string
  onPress: () => void
  size?: number
  color?: ColorValue
  disabled?: boolean
  style?: ViewStyle
  testID?: string
}

/** An icon button. Its touch area is larger than its layout. */
export function IconButton(props: Props) {
  const { icon, label, size = 16, color = theme.color.muted, style, ...press } = props
  const around = (ROOM - size) / 2
  return (
    <Touch aria-label={label} style={[{ padding: around, margin: -around }, style]} {...press}>
      <Icon name={icon} size={size} color={color} />
    </Touch>
  )
}
