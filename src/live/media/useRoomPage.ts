import { useEffect, useReducer } from 'react'
import type { PlayerSnapshot } from '../../api/live'
import { expectedPos } from '../player/expectedPos'
import { clockNow } from '../store/clock'
import { intervalOf } from './playerRules'

/** The current page of a document, including automatic page turns. */
export function useRoomPage(snapshot: PlayerSnapshot): number {
  'use no memo' // the result changes without any new input
  const [, rerender] = useReducer((times: number) => times + 1, 0)
  const isTurning = intervalOf(snapshot) > 0
  useEffect(() => {
    if (!isTurning) return
    const timer = setInterval(rerender, 500)
    return () => clearInterval(timer)
  }, [isTurning])
  return expectedPos(snapshot, clockNow())
}
