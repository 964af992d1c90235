import type { CanShareSound } from './deviceSound.types'

/** The browser asks what to share, and leaves the sound out where it cannot. */
export const canShareSound: CanShareSound = true
