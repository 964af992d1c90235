import type { ReactNode } from 'react'
import { Pressable, type PressableProps, StyleSheet, View, type ViewStyle } from 'react-native'
import { OneLine, Text } from './Text'
import { color, inRow } from './theme'

type Props = Omit<PressableProps, 'style' | 'children'> & {
  /** A picture before the words. */
  face?: ReactNode
  /** Translated, like all texts here. */
  title: string
  /** Beside the title, such as a tag. */
  marks?: ReactNode
  about?: ReactNode
  /** That the second text may take. */
  lines?: number
  /** Stands at the end. */
  children?: ReactNode
  style?: ViewStyle
}

/**
 * A person, a coin or any other thing in a list: what it is called, and more about it below. One that is
 * tapped gets `role="button"`, unless there are buttons in it.
 */
export function ItemRow({
  face,
  title,
  marks,
  about,
  lines = 1,
  children,
  style,
  ...press
}: Props) {
  const content = (
    <>
      {face}
      <View style={{ flex: 1 }}>
        <View style={styles.line}>
          <OneLine style={styles.title}>{title}</OneLine>
          {marks}
        </View>
        {!!about && (
          <Text numberOfLines={lines} style={styles.about}>
            {about}
          </Text>
        )}
      </View>
      {children}
    </>
  )
  // In a button that is turned off, those at its end would count as such too.
  if (!press.onPress) return <View style={[styles.row, style]}>{content}</View>
  return (
    <Pressable style={[styles.row, style]} {...press}>
      {content}
    </Pressable>
  )
}

/** Of a row with a rule below it. */
export const ruled: ViewStyle = {
  paddingVertical: 12,
  borderBottomWidth: 1,
  borderBottomColor: color.border,
}

const styles = StyleSheet.create({
  row: { ...inRow, gap: 10 },
  line: { ...inRow, flexWrap: 'wrap', columnGap: 5 },
  title: { flexShrink: 1, fontSize: 15, fontWeight: '700', color: color.text },
  about: { marginTop: 2, fontSize: 12, color: color.muted },
})
