import { Pressable, StyleSheet } from 'react-native'
import { Text } from './Text'
import { theme } from './theme'
import { useSingleTap } from './useSingleTap'

type Props = {
  label: string
  onPress: () => void
  disabled?: boolean
  /** Grey: the way that few should take. */
  quiet?: boolean
  testID?: string
}

/** A word to tap, under the main button or in place of one. */
export function LinkButton({ label, onPress, disabled, quiet, testID }: Props) {
  const press = useSingleTap(onPress)
  return (
    <Pressable
      role="button"
      onPress={press}
      disabled={disabled}
      testID={testID}
      style={styles.area}
    >
      <Text style={[styles.label, (disabled || quiet) && { color: theme.color.muted }]}>
        {label}
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  area: { alignSelf: 'center', justifyContent: 'center', minHeight: 44, paddingVertical: 10 },
  label: {
    fontFamily: theme.ff.bodySemi,
    fontSize: 14,
    textAlign: 'center',
    color: theme.color.blueInk,
  },
})
