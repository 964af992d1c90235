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

/** What a keyboard calls some of them. */
const NAMES: { [name: string]: Key | undefined } = { Backspace: 'back', ',': '.' }

/** Above the keys stands the whole form, or what ends with the quick amounts, or the amounts alone. */
const FORMS = [408, 338, 294]
const ALL_ELSE = 159

/** No row of the form is cut through, and on the smallest phones both amounts can still be seen. */
function keyHeight(screenHeight: number) {
  const heights = FORMS.map((form) => (screenHeight - ALL_ELSE - form) / ROWS.length)
  return Math.min(58, heights.find((height) => height >= 40) ?? 38)
}

type Props = { onKey: (key: Key) => void }

/** Apart from the keys, which stay as they are when the screen comes and goes. */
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
    // Digits stand in this order in every language.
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
