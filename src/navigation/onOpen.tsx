import { type ComponentType, useEffect, useLayoutEffect, useState } from 'react'
import { whenIdle } from '../platform/whenIdle'
import { Spinner } from '../ui/ScreenFrame'

// biome-ignore lint/suspicious/noExplicitAny: each screen has parameters of its own
type Screen = ComponentType<any>
type Code = { Screen?: Screen; error?: unknown }

/**
 * A screen whose code is fetched when it first opens, so that start-up does not wait for it. (React's
 * own `lazy` would hold the spinner for 300 ms, however soon the code is there.)
 */
export function onOpen<Name extends string>(
  load: () => Promise<{ [name in Name]: Screen }>,
  name: Name,
): Screen {
  let known: Code = {}

  return function OnOpen(props) {
    const [{ Screen, error }, setCode] = useState(known)

    useLayoutEffect(() => {
      if (known.Screen) return
      load().then(
        (code) => {
          known = { Screen: code[name] }
          setCode(known)
        },
        (error) => setCode({ error }), // the next opening tries again
      )
    }, [])

    if (error) throw error // the frame around the screen says so
    return Screen ? <Screen {...props} /> : <Spinner />
  }
}

/**
 * A part of the first screen that nobody waits for: its code comes after that screen, and until then
 * there is nothing.
 */
export function afterStart<Name extends string>(
  load: () => Promise<{ [name in Name]: Screen }>,
  name: Name,
): Screen {
  let known: Code = {}

  return function AfterStart(props) {
    const [{ Screen }, setCode] = useState(known)

    useEffect(() => {
      if (known.Screen) return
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
