/*
 * Shows one titled group of results, cut short until the user asks for more. `showsAll` goes only
 * from false to true, so an opened section stays open while it is mounted, even if `items`
 * changes.
 */
import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useT } from '../../../i18n/i18n'
import { LinkButton } from '../../../ui/LinkButton'
import { Heading } from '../../../ui/Text'
import { inRow, S } from '../../../ui/theme'

/**
 * Five items show no link; six show five and a link with the total of 6.
 */
const FIRST = 5

type Props<Item> = {
  title: string
  items: readonly Item[]
  /**
   * The results are placed in an array, so each element needs its own `key`.
   */
  render: (item: Item) => ReactNode
}

/** One kind of results: the first few, and the others on request. */
export function Section<Item>({ title, items, render }: Props<Item>) {
  const t = useT()
  const [showsAll, setShowsAll] = useState(false)
  if (items.length === 0) return null
  return (
    <View style={{ gap: 12 }}>
      <View style={styles.head}>
        <Heading style={styles.title}>{title}</Heading>
        {!showsAll && items.length > FIRST && (
          <LinkButton
            small
            label={`${t('查看全部')} ${items.length}`}
            onPress={() => setShowsAll(true)}
          />
        )}
      </View>
      {items.slice(0, showsAll ? undefined : FIRST).map(render)}
    </View>
  )
}

const styles = StyleSheet.create({
  head: { ...inRow, justifyContent: 'space-between' },
  title: { ...S.label, marginBottom: 0 },
})
