import { Pills } from './segments'

type Props<Key extends string> = {
  /** Translated name of the choice. */
  label?: string
  options: readonly { key: Key; label: string }[]
  chosen: Key | null
  onChoose: (key: Key) => void
}

/** A single choice with all options visible. */
export const ChoiceChips = <Key extends string>({ chosen, onChoose, ...props }: Props<Key>) => (
  <Pills role="radio" value={chosen} onChange={onChoose} {...props} />
)
