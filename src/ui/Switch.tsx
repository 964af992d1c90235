import { Switch as NativeSwitch, StyleSheet, type SwitchProps } from 'react-native'
import { color } from './theme'

type Props = Pick<SwitchProps, 'value' | 'onValueChange' | 'disabled' | 'testID'> & {
  /** Translated name of the setting. */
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
      // react-native-web has another default colour for the thumb.
      {...{ activeThumbColor: '#fff' }}
    />
  )
}

/** Only for browsers. Phones have a fixed size. */
const styles = StyleSheet.create({ size: { width: 48, height: 24 } })
