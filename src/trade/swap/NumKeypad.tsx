import { useIsFocused } from '@react-navigation/native'
import { memo, useCallback } from 'react'
import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { useTypedKeys } from '../../platform/typedKeys'
import { Icon } from '../../ui/Icon'
import { leftToRight } from '../../ui/leftToRight'
import { Text } from '../../ui/Text'
import { useTradeColors } from '../../ui/tradePalette'
import type { Key } from './amountEntry'

const ROWS: Key[][] = [
  ['1', '2', '3'],
  ['4', '5', '6'],
  ['7', '8', '9'],
  ['.', '0', 'back'],
]

/** What a keyboard calls some of them. */
const NAMES: { [name: string]: Key | undefined } = { Backspace: 'back', ',': '.' }

/** On the smallest phones both amounts must still be seen above the keys. */
function keyHeight(windowHeight: number) {
  if (windowHeight < 600) return 38
  return windowHeight < 680 ? 46 : windowHeight < 760 ? 52 : 58
}

export const NumKeypad = memo(function NumKeypad({ onKey }: { onKey: (key: Key) => void }) {
  const t = useT()
  const tc = useTradeColors()
  const height = keyHeight(useWindowDimensions().height)
  const type = useCallback(
    (name: string) => {
      const key = ROWS.flat().find((key) => key === (NAMES[name] ?? name))
      if (key) onKey(key)
    },
    [onKey],
  )
  useTypedKeys(useIsFocused() ? type : null)

  return (
    // Digits stand in this order in every language.
    <View style={leftToRight}>
      {ROWS.map((row) => (
        <View key={row[0]} style={styles.row}>
          {row.map((key) => (
            <Pressable
              key={key}
              role="button"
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
                <Text style={[styles.digit, { color: tc.text }]}>{key}</Text>
              )}
            </Pressable>
          ))}
        </View>
      ))}
    </View>
  )
})

const styles = StyleSheet.create({
  row: { flexDirection: 'row' },
  key: { flex: 1, alignItems: 'center', justifyContent: 'center', borderRadius: 12 },
  digit: { fontSize: 26, fontWeight: '600' },
})
