import type { ListScroller as Component } from './ListScroller.types'

/** Hidden screens keep their place. */
export const ListScroller: Component = undefined
