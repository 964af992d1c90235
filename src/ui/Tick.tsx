import { StyleSheet, View } from 'react-native'
import { Icon } from './Icon'
import { color, square, theme } from './theme'

type Props = {
  on: boolean
  /** Colour of the ticked box. */
  color?: string
  /** For people and messages in a list. */
  round?: boolean
}

/** Displays a checkbox. The row around it handles taps. */
export const Tick = ({ on, color = theme.color.primary, round }: Props) => (
  <View
    style={[
      styles.box,
      round && { borderRadius: 11 },
      on && { borderColor: color, backgroundColor: color },
    ]}
  >
    {on && <Icon name="check" size={13} strokeWidth={3} color="#fff" />}
  </View>
)

const styles = StyleSheet.create({
  box: { ...square(22), borderRadius: 6, borderWidth: 1.5, borderColor: color.muted },
})
