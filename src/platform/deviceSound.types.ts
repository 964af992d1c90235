/** Whether a shared screen can carry the sounds of this device. */
export type CanShareSound = boolean
