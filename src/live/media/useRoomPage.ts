import { useEffect, useReducer } from 'react'
import type { PlayerSnapshot } from '../../api/live'
import { expectedPos } from '../player/expectedPos'
import { clockNow } from '../store/clock'
import { intervalOf } from './playerRules'

/** The page of a document that the room is on, also while its pages turn by themselves. */
export function useRoomPage(snapshot: PlayerSnapshot): number {
  'use no memo' // it goes by the clock
  const [, drawAgain] = useReducer((times: number) => times + 1, 0)
  const isTurning = intervalOf(snapshot) > 0
  useEffect(() => {
    if (!isTurning) return
    const timer = setInterval(drawAgain, 500)
    return () => clearInterval(timer)
  }, [isTurning])
  return expectedPos(snapshot, clockNow())
}
