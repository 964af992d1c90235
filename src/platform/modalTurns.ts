import { createContext } from 'react'
import { Platform } from 'react-native'

/** iPhones show one modal at a time over the same layer: the others wait in line. */
export function makeTurns(oneAtATime = Platform.OS === 'ios') {
  const line: (() => void)[] = []
  return {
    /** Calls `show` when its turn has come. Answers how to leave the line. */
    join(show: () => void): () => void {
      line.push(show)
      if (!oneAtATime || line[0] === show) show()
      return () => {
        const place = line.indexOf(show)
        if (place < 0) return
        line.splice(place, 1)
        if (oneAtATime && place === 0) line[0]?.()
      }
    },
  }
}

/** The line over the app itself; every modal opens a new one for those inside it. */
export const ModalTurns = createContext(makeTurns())
