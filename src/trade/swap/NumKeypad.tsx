import { useIsFocused } from '@react-navigation/native'
import { memo } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useT } from '../../i18n/i18n'
import { useKeyPress } from '../../platform/useKeyPress'
import { Icon } from '../../ui/Icon'
import { leftToRight } from '../../ui/leftToRight'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { centred } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import type { Key } from './amountEntry'

const ROWS: Key[][] = [
  ['1', '2', '3'],
  ['4', '5', '6'],
  ['7', '8', '9'],
  ['.', '0', 'back'],
]

/** Names of keys on a hardware keyboard. */
const NAMES: { [name: string]: Key | undefined } = { Backspace: 'back', ',': '.' }

/** Possible heights of the form above the keypad: all of it, up to the quick amounts, or only the amounts. */
const FORMS = [408, 338, 294]
const ALL_ELSE = 159

/** Chooses the largest height that fits, so that no row is cut and both amounts stay visible. */
function keyHeight(screenHeight: number) {
  const heights = FORMS.map((form) => (screenHeight - ALL_ELSE - form) / ROWS.length)
  return Math.min(58, heights.find((height) => height >= 40) ?? 38)
}

type Props = { onKey: (key: Key) => void }

/** A component of its own, so that the keys don't render again when the screen gains focus. */
function TypedKeys({ onKey }: Props) {
  const type = (name: string) => {
    const key = ROWS.flat().find((key) => key === (NAMES[name] ?? name))
    if (key) onKey(key)
  }
  useKeyPress(useIsFocused() ? type : null)
  return null
}

export const NumKeypad = memo(function NumKeypad({ onKey }: Props) {
  const t = useT()
  const { top, bottom } = useSafeAreaInsets()
  const height = keyHeight(useWindowDimensions().height - top - bottom)

  return (
    // The digits have the same order in right-to-left languages.
    <View style={leftToRight}>
      <TypedKeys onKey={onKey} />
      {ROWS.map((row) => (
        <View key={row[0]} style={styles.row}>
          {row.map((key) => (
            <Touch
              key={key}
              aria-label={key === 'back' ? t('删除') : key}
              onPress={() => onKey(key)}
              style={({ pressed }) => [
                styles.key,
                { height },
                pressed && { backgroundColor: tc.inputBg },
              ]}
            >
              {key === 'back' ? (
                <Icon name="backspace" size={24} color={tc.text} />
              ) : (
                <Text style={styles.digit}>{key}</Text>
              )}
            </Touch>
          ))}
        </View>
      ))}
    </View>
  )
})

const styles = StyleSheet.create({
  row: { flexDirection: 'row' },
  key: { ...centred, flex: 1, borderRadius: 12 },
  digit: { fontSize: 26, fontWeight: '600', color: tc.text },
})
