/*
 * Draws and announces nothing in browsers, whatever text it is given.
 */
import type { Spoken as Component } from './Spoken.types'

export const Spoken: Component = () => null
