import { Pressable, View } from 'react-native'
import { pills } from './segments'
import { Text } from './Text'

type Props<Key extends string> = {
  /** Translated: what is chosen. */
  label?: string
  options: readonly { key: Key; label: string }[]
  chosen: Key | null
  onChoose: (key: Key) => void
}

/** All options in sight, one of them chosen. */
export function ChoiceChips<Key extends string>({
  label: choice,
  options,
  chosen,
  onChoose,
}: Props<Key>) {
  return (
    <View role="radiogroup" aria-label={choice} style={pills.row}>
      {options.map(({ key, label }) => {
        const on = key === chosen
        return (
          <Pressable
            key={key}
            onPress={() => onChoose(key)}
            accessibilityRole="radio"
            aria-checked={on}
            style={[pills.pill, on && pills.selected]}
          >
            <Text style={[pills.label, on && pills.selectedLabel]}>{label}</Text>
          </Pressable>
        )
      })}
    </View>
  )
}
