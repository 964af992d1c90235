import { type ComponentType, lazy } from 'react'

// biome-ignore lint/suspicious/noExplicitAny: each screen has parameters of its own
type Screen = ComponentType<any>

/** A screen whose code is fetched when it first opens, so that start-up does not wait for it. */
export function onOpen<Name extends string>(
  load: () => Promise<{ [name in Name]: Screen }>,
  name: Name,
) {
  return lazy(async () => ({ default: (await load())[name] }))
}
