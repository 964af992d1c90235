import { takeTurns } from './takeTurns'

/** Runs tasks one after the other; a failure reaches its caller and does not stop the next task. */
export const inTurn = () => takeTurns(1)
