import { AppState } from 'react-native'

/**
 * Repeats a task, such as polling, while the app is visible, and runs it at once when the app becomes visible again. Timers
 * alone would also run in the background during a live room. Returns the function to stop.
 */
export function repeatWhileVisible(task: () => unknown, intervalMs: number): () => void {
  const timer = setInterval(() => {
    if (AppState.currentState !== 'background') task()
  }, intervalMs)
  const returns = AppState.addEventListener('change', (state) => {
    if (state === 'active') task()
  })
  return () => {
    clearInterval(timer)
    returns.remove()
  }
}
