import { type ReactNode, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../../i18n/i18n'
import { Text } from '../../../ui/Text'
import { type Palette, S, useThemedStyles } from '../../../ui/theme'

const FIRST = 5

type Props<Item> = {
  title: string
  items: readonly Item[]
  render: (item: Item) => ReactNode
}

/** One kind of results: the first few, and the others on request. */
export function Section<Item>({ title, items, render }: Props<Item>) {
  const t = useT()
  const styles = useThemedStyles(makeStyles)
  const [showsAll, setShowsAll] = useState(false)
  if (items.length === 0) return null
  return (
    <View style={{ gap: 12 }}>
      <View style={styles.head}>
        <Text role="heading" style={styles.title}>
          {title}
        </Text>
        {!showsAll && items.length > FIRST && (
          <Pressable role="button" hitSlop={8} onPress={() => setShowsAll(true)}>
            <Text style={styles.all}>{`${t('查看全部')} ${items.length}`}</Text>
          </Pressable>
        )}
      </View>
      {items.slice(0, showsAll ? undefined : FIRST).map(render)}
    </View>
  )
}

const makeStyles = (color: Palette) =>
  StyleSheet.create({
    head: { flexDirection: 'row', justifyContent: 'space-between', alignItems: 'center' },
    title: { ...S.label, marginBottom: 0 },
    all: { fontSize: 13, fontWeight: '600', color: color.blueInk },
  })
