import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { color } from '../../ui/theme'

type Props = { onPress?: () => void; children: ReactNode }

/** Without an action it is a plain view, because a disabled button would disable the buttons inside it. */
export function CardFrame({ onPress, children }: Props) {
  if (!onPress) return <View style={styles.card}>{children}</View>
  return (
    <Pressable onPress={onPress} style={styles.card}>
      {children}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  card: {
    paddingHorizontal: 16,
    paddingVertical: 14,
    gap: 10,
    backgroundColor: color.surface,
    borderBottomWidth: 1,
    borderBottomColor: color.border,
  },
})
