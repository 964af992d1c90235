import { Switch as NativeSwitch, StyleSheet, type SwitchProps } from 'react-native'
import { color } from './theme'

type Props = Pick<SwitchProps, 'value' | 'onValueChange' | 'disabled' | 'testID'> & {
  /** Translated: what the switch turns on and off. */
  label: string
}

export function Switch({ label, ...props }: Props) {
  return (
    <NativeSwitch
      {...props}
      aria-label={label}
      trackColor={{ true: color.primary, false: '#C3CEDD' }}
      thumbColor="#fff"
      style={styles.size}
      // Browsers have a colour of their own for the knob of a switch that is on.
      {...{ activeThumbColor: '#fff' }}
    />
  )
}

/** Of the browsers' one; phones have a size of their own. */
const styles = StyleSheet.create({ size: { width: 48, height: 24 } })
