/** The parts of React's own tree that are read here. */
type Fiber = {
  tag: number
  flags: number
  memoizedProps: { testID?: unknown } | null
  alternate: Fiber | null
  child: Fiber | null
  sibling: Fiber | null
}

type Counting = { drawn?: Record<string, number> }

/** Runs in the page before the app: React tells whoever stands in for its tools what it has drawn. */
export function countRenders() {
  const page = globalThis as Counting & { __REACT_DEVTOOLS_GLOBAL_HOOK__?: object }
  page.drawn = {}
  /** Function components of all kinds. */
  const components = [0, 11, 15]
  const WAS_DRAWN = 1

  /** What was not drawn anew still has the children from before. */
  function count(fiber: Fiber, screen: string) {
    const { testID } = fiber.memoizedProps ?? {}
    const here = typeof testID === 'string' && testID.startsWith('screen-') ? testID : screen
    const { drawn = {} } = page
    if (components.includes(fiber.tag) && fiber.flags & WAS_DRAWN)
      drawn[here] = (drawn[here] ?? 0) + 1
    if (fiber.child === fiber.alternate?.child) return
    for (let child = fiber.child; child; child = child.sibling) count(child, here)
  }

  page.__REACT_DEVTOOLS_GLOBAL_HOOK__ = {
    supportsFiber: true,
    inject: () => 1,
    onCommitFiberRoot: (_id: number, { current }: { current: Fiber }) => count(current, ''),
    onCommitFiberUnmount() {},
    onPostCommitFiberRoot() {},
  }
}

/** Runs in the page: how many components each screen has drawn since the last look. */
export function rendersByScreen(): Record<string, number> {
  const page = globalThis as Counting
  const { drawn = {} } = page
  page.drawn = {}
  return drawn
}
