/**
 * Hears each key of a keyboard by its name, such as "7" or "Backspace", while there is a listener, no
 * sheet is open and no field takes what is typed.
 */
export type UseTypedKeys = (listener: ((key: string) => void) | null) => void
