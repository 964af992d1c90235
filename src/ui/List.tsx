import { useIsFocused } from '@react-navigation/native'
import { FlashList, type FlashListProps, type FlashListRef } from '@shopify/flash-list'
import type { Ref } from 'react'
import { FreezeInBrowser } from '../platform/Freeze'
import { ListScroller } from '../platform/ListScroller'

type Props<Item> = FlashListProps<Item> & { ref?: Ref<FlashListRef<Item>> }

/** The long list of a screen. Whoever comes back finds it where it was left. */
export const List = <Item,>(props: Props<Item>) => (
  <FreezeInBrowser isHidden={!useIsFocused()}>
    <FlashList renderScrollComponent={ListScroller} {...props} />
  </FreezeInBrowser>
)
