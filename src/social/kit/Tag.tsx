import { StyleSheet } from 'react-native'
import { OneLine } from '../../ui/Text'

/** A word on a pale tint of its own colour, which is given in six hexadecimal digits. */
export const Tag = ({ text, color }: { text: string; color: string }) => (
  <OneLine style={[styles.tag, { color, backgroundColor: `${color}26` }]}>{text}</OneLine>
)

const styles = StyleSheet.create({
  tag: {
    flexShrink: 0,
    paddingHorizontal: 6,
    paddingVertical: 1,
    borderRadius: 8,
    overflow: 'hidden',
    fontSize: 11,
    lineHeight: 16,
    fontWeight: '700',
  },
})
