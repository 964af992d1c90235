/**
 * What a browser lacks, played by values that a test sets before the page loads, as in
 * `window.__zelvianFake = { push: { permission: 'denied' } }`, and by calls it makes later, as in
 * `window.__zelvianFake.push.tap({ kind: 'live_schedule' })`.
 */
type Fakes = Record<string, object | undefined>

declare global {
  interface Window {
    __zelvianFake?: Fakes
  }
}

/** The fake of one service: its usual state, overlaid with what the test has set. */
export function fake<State extends object>(name: string, usual: State): State {
  if (typeof window === 'undefined') return usual
  window.__zelvianFake ??= {}
  const state = Object.assign(usual, window.__zelvianFake[name])
  window.__zelvianFake[name] = state
  return state
}
