import { type ComponentType, useEffect, useLayoutEffect, useState } from 'react'
import { whenIdle } from '../platform/whenIdle'
import { Spinner } from '../ui/ScreenFrame'

// biome-ignore lint/suspicious/noExplicitAny: each screen has parameters of its own
type Screen = ComponentType<any>
type Code = { Screen?: Screen; error?: unknown }

/** The screen that is opening. Preloading waits for it. */
let opening: Promise<unknown> = Promise.resolve()

/**
 * Lazy loading: loads a screen's code when it first opens. This code splitting makes the start faster. React's own `lazy` would show the
 * spinner for at least 300 ms.
 */
export function lazyScreen<Name extends string>(
  load: () => Promise<{ [name in Name]: Screen }>,
  name: Name,
): Screen & { prepare(): Promise<void> } {
  let loaded: Code = {}

  async function prepare() {
    loaded = { Screen: (await load())[name] }
  }

  /** Starts loading before the first render of the screen. */
  function begin() {
    if (!loaded.Screen) opening = prepare().catch(() => {}) // the effect below handles the error
    return loaded
  }

  function OnOpen(props: object) {
    const [{ Screen, error }, setCode] = useState(begin)

    useLayoutEffect(() => {
      if (Screen) return
      prepare().then(
        () => setCode(loaded),
        (error) => setCode({ error }), // opening the screen again retries
      )
    }, [])

    if (error) throw error // the screen's error boundary shows it
    return Screen ? <Screen {...props} /> : <Spinner />
  }
  return Object.assign(OnOpen, { prepare })
}

/** Preloads screens one after another while the app is idle. */
export async function preloadScreens(screens: readonly ReturnType<typeof lazyScreen>[]) {
  for (const { prepare } of screens) {
    await whenIdle()
    await opening
    await prepare()
  }
}

/**
 * Loads a component of the first screen after that screen has appeared. Renders nothing until then.
 */
export function lazyAfterStart<Name extends string>(
  load: () => Promise<{ [name in Name]: Screen }>,
  name: Name,
): Screen {
  let loaded: Code = {}

  return function AfterStart(props) {
    const [{ Screen }, setCode] = useState(loaded)

    useEffect(() => {
      if (Screen) return
      whenIdle()
        .then(load)
        .then(
          (code) => {
            loaded = { Screen: code[name] }
            setCode(loaded)
          },
          () => {}, // the next render retries
        )
    }, [])

    return Screen ? <Screen {...props} /> : null
  }
}
