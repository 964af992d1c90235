/*
 * Centres the given text in a faint colour that a hook supplies at render.
 */
import { Text } from '../../ui/Text'
import { useTradeColors } from '../../ui/tradePalette'

/** Stands where a list would. */
export function NothingYet({ text }: { text: string }) {
  return (
    <Text style={{ textAlign: 'center', padding: 36, color: useTradeColors().faint }}>{text}</Text>
  )
}
