/*
 * Draws a horizontal strip of numbered thumbnails, marks the current page and reports a press
 * through `onPage`. The caller owns the current page; the strip keeps no state of its own.
 */
import { Image } from 'expo-image'
import { FlatList, StyleSheet } from 'react-native'
import type { MediaItem } from '../../api/live'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { pageCount, pageUrl } from './playerRules'

/** Thumbnail and gap. */
const ITEM_WIDTH = 74

/**
 * `page` counts from 1 but the list's indexes from 0: page 3 has index 2 and starts at 148, twice
 * the item width.
 */
type Props = { media: MediaItem; page: number; onPage: (page: number) => void }

/** Thumbnails of all pages of a document. */
export function PageStrip({ media, page, onPage }: Props) {
  const pages = Array.from({ length: pageCount(media) }, (_, index) => index + 1)
  // `extraData` makes the list redraw its items when the mark moves. The initial index applies
  // just on mount, and the fixed layout lets the list open there without measuring the items
  // before it.
  return (
    <FlatList
      horizontal
      data={pages}
      extraData={page}
      keyExtractor={String}
      showsHorizontalScrollIndicator={false}
      initialScrollIndex={page - 1}
      getItemLayout={(_, index) => ({ length: ITEM_WIDTH, offset: ITEM_WIDTH * index, index })}
      renderItem={({ item }) => (
        <Touch
          aria-label={String(item)}
          aria-selected={item === page}
          onPress={() => onPage(item)}
          style={styles.item}
        >
          <Image
            source={{ uri: pageUrl(media, item, true) }}
            alt=""
            contentFit="cover"
            cachePolicy="memory-disk"
            style={[styles.picture, item === page && styles.current]}
          />
          <Text style={styles.number}>{item}</Text>
        </Touch>
      )}
    />
  )
}

/**
 * The border is transparent instead of absent, so marking a page doesn't change the space inside
 * the picture.
 */
const styles = StyleSheet.create({
  item: { width: ITEM_WIDTH, alignItems: 'center', gap: 2 },
  picture: {
    width: 66,
    height: 40,
    borderWidth: 2,
    borderColor: 'transparent',
    borderRadius: 6,
    backgroundColor: 'rgba(255,255,255,0.14)',
  },
  current: { borderColor: '#fff' },
  number: { fontSize: 10, color: 'rgba(255,255,255,0.8)' },
})
