/*
 * Draws a bar with a close button that goes back, a heading and an optional element on the right.
 */
import { useNavigation } from '@react-navigation/native'
import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { theme } from '../../ui/theme'
import { LiveGlyph } from '../ui/LiveGlyph'

/** Over the screens around the live rooms. The title is a source text. */
export function TopBar({ title, right }: { title: string; right?: ReactNode }) {
  const t = useT()
  const { goBack } = useNavigation()
  return (
    <View style={styles.bar}>
      <Pressable
        role="button"
        aria-label={t('关闭')}
        hitSlop={10}
        onPress={goBack}
        style={styles.side}
      >
        <LiveGlyph name="close" color={theme.color.text} />
      </Pressable>
      <Text role="heading" numberOfLines={1} style={styles.title}>
        {t(title)}
      </Text>
      <View style={[styles.side, { alignItems: 'flex-end' }]}>{right}</View>
    </View>
  )
}

/**
 * `side` is used at both ends, and the right one is drawn even when it has no content. The
 * flexible title is therefore centred on the bar; without the right box it would sit 20 off the
 * centre, half of the missing 40.
 */
const styles = StyleSheet.create({
  bar: { height: 52, flexDirection: 'row', alignItems: 'center', paddingHorizontal: 16 },
  side: { width: 40 },
  title: {
    flex: 1,
    textAlign: 'center',
    fontFamily: theme.ff.bold,
    fontSize: 17,
    color: theme.color.text,
  },
})
