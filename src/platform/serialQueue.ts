import { concurrencyLimit } from './concurrencyLimit'

/** Runs tasks one after the other; a failure reaches its caller and does not stop the next task. */
export const serialQueue = () => concurrencyLimit(1)
