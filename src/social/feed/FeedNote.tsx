/*
 * Draws a centred message whose title, text and button are each left out when their string is
 * missing or empty.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { Text } from '../../ui/Text'
import { type Palette, S, useThemedStyles } from '../../ui/theme'

type Props = {
  title?: string
  text?: string
  /** Label of the way on. */
  action?: string
  /**
   * Takes effect only together with action, because the button isn't drawn without its label.
   */
  onPress?: () => void
}

/** Stands where there is nothing to list, with a way on. */
export function FeedNote({ title, text, action, onPress }: Props) {
  const styles = useThemedStyles(makeStyles)
  // The !! tests turn an empty string into false, which renders nothing.
  return (
    <View style={styles.note}>
      {!!title && <Text style={styles.title}>{title}</Text>}
      {!!text && <Text style={S.emptyText}>{text}</Text>}
      {!!action && (
        <Pressable role="button" onPress={onPress} style={styles.action}>
          <Text style={styles.actionText}>{action}</Text>
        </Pressable>
      )}
    </View>
  )
}

/**
 * A function of the palette, so that the colours follow the theme passed in.
 */
const makeStyles = (color: Palette) =>
  StyleSheet.create({
    note: { alignItems: 'center', gap: 10, paddingVertical: 64, paddingHorizontal: 32 },
    title: { fontSize: 16, fontWeight: '700', color: color.text, textAlign: 'center' },
    action: {
      marginTop: 6,
      paddingHorizontal: 20,
      paddingVertical: 10,
      borderRadius: 999,
      backgroundColor: color.primary,
    },
    actionText: { fontSize: 14, fontWeight: '700', color: color.onPrimary },
  })
