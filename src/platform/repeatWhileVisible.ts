import { AppState } from 'react-native'

/**
 * Repeats a task, such as polling, while the app is visible, and runs it at once when the app becomes visible again. Timers
 * alone would also run in the background during a live room. Returns the function to stop.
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
