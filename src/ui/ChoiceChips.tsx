import { Pills } from './segments'

type Props<Key extends string> = {
  /** Translated: what is chosen. */
  label?: string
  options: readonly { key: Key; label: string }[]
  chosen: Key | null
  onChoose: (key: Key) => void
}

/** All options in sight, one of them chosen. */
export const ChoiceChips = <Key extends string>({ chosen, onChoose, ...props }: Props<Key>) => (
  <Pills role="radio" value={chosen} onChange={onChoose} {...props} />
)
