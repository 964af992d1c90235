/** The fields of React's internal tree that are read here. */
type Fiber = {
  tag: number
  flags: number
  memoizedProps: { testID?: unknown } | null
  alternate: Fiber | null
  child: Fiber | null
  sibling: Fiber | null
}

type Counting = { renders?: Record<string, number> }

/**
 * Runs in the page before the app: counts the renders of each screen, using React's interface for
 * its developer tools.
 */
export function countRenders() {
  const page = globalThis as Counting & { __REACT_DEVTOOLS_GLOBAL_HOOK__?: object }
  page.renders = {}
  /** Function components of all kinds. */
  const components = [0, 11, 15]
  const HAS_RENDERED = 1

  /** Components that didn't render again still have their previous children. */
  function count(fiber: Fiber, screen: string) {
    const { testID } = fiber.memoizedProps ?? {}
    const currentScreen =
      typeof testID === 'string' && testID.startsWith('screen-') ? testID : screen
    const { renders = {} } = page
    if (components.includes(fiber.tag) && fiber.flags & HAS_RENDERED)
      renders[currentScreen] = (renders[currentScreen] ?? 0) + 1
    if (fiber.child === fiber.alternate?.child) return
    for (let child = fiber.child; child; child = child.sibling) count(child, currentScreen)
  }

  page.__REACT_DEVTOOLS_GLOBAL_HOOK__ = {
    supportsFiber: true,
    inject: () => 1,
    onCommitFiberRoot: (_id: number, { current }: { current: Fiber }) => count(current, ''),
    onCommitFiberUnmount() {},
    onPostCommitFiberRoot() {},
  }
}

/** Runs in the page: returns each screen's number of rendered components since the last call. */
export function rendersByScreen(): Record<string, number> {
  const page = globalThis as Counting
  const { renders = {} } = page
  page.renders = {}
  return renders
}
