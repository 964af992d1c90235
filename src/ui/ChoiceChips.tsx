import { View } from 'react-native'
import { Pill, pillRow } from './segments'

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
    <View role="radiogroup" aria-label={choice} style={pillRow}>
      {options.map(({ key, label }) => (
        <Pill
          key={key}
          role="radio"
          aria-checked={key === chosen}
          on={key === chosen}
          label={label}
          onPress={() => onChoose(key)}
        />
      ))}
    </View>
  )
}
