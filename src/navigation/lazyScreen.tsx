import { type ComponentType, useEffect, useLayoutEffect, useState } from 'react'
import { whenIdle } from '../platform/whenIdle'
import { Spinner } from '../ui/ScreenFrame'

// biome-ignore lint/suspicious/noExplicitAny: each screen has parameters of its own
type Screen = ComponentType<any>
type Code = { Screen?: Screen; error?: unknown }

/** The screen that somebody waits for: it goes before all that is only prepared. */
let opening: Promise<unknown> = Promise.resolve()

/**
 * A screen whose code is fetched when it first opens, so that start-up does not wait for it. (React's
 * own `lazy` would hold the spinner for 300 ms, however soon the code is there.)
 */
export function lazyScreen<Name extends string>(
  load: () => Promise<{ [name in Name]: Screen }>,
  name: Name,
): Screen & { prepare(): Promise<void> } {
  let known: Code = {}

  async function prepare() {
    known = { Screen: (await load())[name] }
  }

  /** The code is on its way while the frame of the screen is still being drawn. */
  function begin() {
    if (!known.Screen) opening = prepare().catch(() => {}) // the effect below hears of it
    return known
  }

  function OnOpen(props: object) {
    const [{ Screen, error }, setCode] = useState(begin)

    useLayoutEffect(() => {
      if (Screen) return
      prepare().then(
        () => setCode(known),
        (error) => setCode({ error }), // the next opening tries again
      )
    }, [])

    if (error) throw error // the frame around the screen says so
    return Screen ? <Screen {...props} /> : <Spinner />
  }
  return Object.assign(OnOpen, { prepare })
}

/** Has the code of screens ready before they open: one by one, while nothing else is going on. */
export async function preloadScreens(screens: readonly ReturnType<typeof lazyScreen>[]) {
  for (const { prepare } of screens) {
    await whenIdle()
    await opening
    await prepare()
  }
}

/**
 * A part of the first screen that nobody waits for: its code comes after that screen, and until then
 * there is nothing.
 */
export function lazyAfterStart<Name extends string>(
  load: () => Promise<{ [name in Name]: Screen }>,
  name: Name,
): Screen {
  let known: Code = {}

  return function AfterStart(props) {
    const [{ Screen }, setCode] = useState(known)

    useEffect(() => {
      if (Screen) return
      whenIdle()
        .then(load)
        .then(
          (code) => {
            known = { Screen: code[name] }
            setCode(known)
          },
          () => {}, // the next drawing of the screen tries again
        )
    }, [])

    return Screen ? <Screen {...props} /> : null
  }
}
