/**
 * Fakes of phone features that browsers don't have. Tests set values before the page loads, such as
 * `window.__zelvianFake = { push: { permission: 'denied' } }`, and call functions later, such as
 * `window.__zelvianFake.push.tap({ kind: 'live_schedule' })`.
 */
type Fakes = Record<string, object | undefined>

declare global {
  interface Window {
    __zelvianFake?: Fakes
  }
}

/** Creates a fake from its default state and the values of the test. */
export function fake<State extends object>(name: string, usual: State): State {
  if (typeof window === 'undefined') return usual
  window.__zelvianFake ??= {}
  const state = Object.assign(usual, window.__zelvianFake[name])
  window.__zelvianFake[name] = state
  return state
}
