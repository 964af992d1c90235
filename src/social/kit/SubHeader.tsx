/*
 * A bar for the top of a screen, with a back button, a centred title and room for one more
 * element.
 */
import { useNavigation } from '@react-navigation/native'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { BackButton } from '../../ui/BackButton'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'

type Props = {
  title: string
  /** A button at the end of the bar. */
  right?: ReactNode
}

export function SubHeader({ title, right }: Props) {
  const navigation = useNavigation()
  const styles = useThemedStyles(makeStyles)
  return (
    <View style={styles.bar}>
      <View style={styles.side}>
        <BackButton onPress={() => navigation.goBack()} />
      </View>
      <Text role="heading" numberOfLines={1} style={styles.title}>
        {title}
      </Text>
      <View style={[styles.side, styles.end]}>{right}</View>
    </View>
  )
}

/**
 * Both sides have the same fixed width, even when the right one is empty, which keeps the title
 * centred. On a screen 375 wide, 375 - 24 - 136 leaves 215 for the title.
 */
const makeStyles = (color: Palette) =>
  StyleSheet.create({
    bar: { height: 52, flexDirection: 'row', alignItems: 'center', paddingHorizontal: 12 },
    side: { width: 68 },
    end: { alignItems: 'flex-end' },
    title: { flex: 1, textAlign: 'center', fontSize: 17, fontWeight: '700', color: color.text },
  })
