import type { FlashListProps } from '@shopify/flash-list'

/** What a long list scrolls in; the list's own view where there is none. */
export type ListScroller = FlashListProps<unknown>['renderScrollComponent']
