import type { Resting as Component } from './Resting.types'

/** Hidden screens keep their size. */
export const Resting: Component = ({ children }) => children
