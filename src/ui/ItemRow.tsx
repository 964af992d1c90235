import type { ReactNode } from 'react'
import { Pressable, type PressableProps, StyleSheet, View, type ViewStyle } from 'react-native'
import { OneLine, Text } from './Text'
import { color, inRow } from './theme'

type Props = Omit<PressableProps, 'style' | 'children'> & {
  /** A picture before the texts. */
  face?: ReactNode
  /** Translated, like all texts here. */
  title: string
  /** Displayed beside the title, such as a tag. */
  marks?: ReactNode
  about?: ReactNode
  /** Maximum lines of the second text. */
  lines?: number
  /** Displayed at the end of the row. */
  children?: ReactNode
  style?: ViewStyle
}

/**
 * A list row with a picture, a title and a second text, such as for a user or a coin. Gets
 * `role="button"` if it can be tapped and contains no buttons.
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
  // Buttons inside a disabled button would be disabled, too.
  if (!press.onPress) return <View style={[styles.row, style]}>{content}</View>
  return (
    <Pressable style={[styles.row, style]} {...press}>
      {content}
    </Pressable>
  )
}

/** Style of a row with a line below it. */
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
