import { AppState } from 'react-native'

/**
 * Works again and again, but only while the app can be seen, and at once when it comes back: a live
 * room keeps the timers of a hidden app going. Answers how to stop.
 */
export function repeatWhileVisible(work: () => unknown, everyMs: number): () => void {
  const timer = setInterval(() => {
    if (AppState.currentState !== 'background') work()
  }, everyMs)
  const returns = AppState.addEventListener('change', (state) => {
    if (state === 'active') work()
  })
  return () => {
    clearInterval(timer)
    returns.remove()
  }
}
