import { concurrencyLimit } from './concurrencyLimit'

/** A mutex: runs tasks one after the other. If one fails, its caller gets the error and the next task runs. */
export const serialQueue = () => concurrencyLimit(1)
