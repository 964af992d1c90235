import { useIsFocused } from '@react-navigation/native'
import { FlashList, type FlashListProps, type FlashListRef } from '@shopify/flash-list'
import type { Ref } from 'react'
import { FreezeInBrowser } from '../platform/Freeze'
import { ListScroller } from '../platform/ListScroller'

type Props<Item> = FlashListProps<Item> & { ref?: Ref<FlashListRef<Item>> }

/** The main list of a screen. Keeps its scroll position when the user returns. */
export const List = <Item,>(props: Props<Item>) => (
  <FreezeInBrowser isHidden={!useIsFocused()}>
    <FlashList renderScrollComponent={ListScroller} {...props} />
  </FreezeInBrowser>
)
