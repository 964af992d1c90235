/*
 * Browsers delegate to `Asleep`, which must fit the shared component type.
 */
import { Asleep } from './Asleep'
import type { Resting as Component } from './Resting.types'

export const Resting: Component = Asleep
