/** A version of a view. All versions of a view share their `family`. */
export type ViewNode = {
  view: string
  // biome-ignore lint/suspicious/noExplicitAny: each kind of view has properties of its own
  props: Record<string, any>
  children: ViewNode[]
  family: Family
}
export type Family = { tag: number; handle: unknown; latest?: ViewNode }

type Props = ViewNode['props']
type Listener = (handle: unknown, type: string, event: object) => void

/** A fake of React Native's renderer (Fabric), which keeps views as plain objects without a layout. */
export class ShadowTree {
  private readonly roots = new Map<number, ViewNode[]>()
  private listener: Listener = () => {}

  constructor(
    private readonly screen: { width: number; height: number },
    private readonly command: (family: Family, name: string, args: unknown[]) => void,
    private readonly afterCommit: () => void,
  ) {}

  /** Sends an event of a view to the app. */
  send(family: Family, type: string, event: object = {}) {
    this.listener(family.handle, type, { target: family.tag, ...event })
  }

  /** Yields each visible view with its parents, the nearest first. */
  *views(isOpen: (view: ViewNode) => boolean = () => true): Generator<[ViewNode, ViewNode[]]> {
    function* walk(view: ViewNode, above: ViewNode[]): Generator<[ViewNode, ViewNode[]]> {
      yield [view, above]
      if (!isOpen(view)) return
      for (const child of view.children) yield* walk(child, [view, ...above])
    }
    for (const views of this.roots.values()) for (const view of views) yield* walk(view, [])
  }

  /** The global object that React Native expects. */
  readonly nativeFabricUIManager = {
    createNode: (tag: number, view: string, _root: number, props: Props, handle: unknown) =>
      this.createVersion({ tag, handle }, view, mergeProps({}, props), []),
    cloneNode: (node: ViewNode) => this.clone(node, node.props, node.children),
    cloneNodeWithNewChildren: (node: ViewNode, children: ViewNode[] = []) =>
      this.clone(node, node.props, [...children]),
    cloneNodeWithNewProps: (node: ViewNode, props: Props) =>
      this.clone(node, mergeProps(node.props, props), node.children),
    // The children are an optional first argument.
    cloneNodeWithNewChildrenAndProps: (node: ViewNode, first: unknown, second?: Props) =>
      this.clone(
        node,
        mergeProps(node.props, (second ?? first) as Props),
        second ? [...(first as ViewNode[])] : [],
      ),
    createChildSet: (): ViewNode[] => [],
    appendChild: (parent: ViewNode, child: ViewNode) => void parent.children.push(child),
    appendChildToSet: (set: ViewNode[], child: ViewNode) => void set.push(child),
    completeRoot: (root: number, views: ViewNode[]) => {
      this.roots.set(root, views)
      setTimeout(this.afterCommit)
    },
    registerEventHandler: (listener: Listener) => {
      this.listener = listener
    },
    dispatchCommand: ({ family }: ViewNode, name: string, args: unknown[]) =>
      this.command(family, name, args),

    measure: (_: ViewNode, callback: (...place: number[]) => void) =>
      callback(0, 0, this.screen.width, 50, 0, 100),
    measureInWindow: (_: ViewNode, callback: (...place: number[]) => void) =>
      callback(0, 100, this.screen.width, 50),
    measureLayout: (
      _: ViewNode,
      _to: ViewNode,
      _f: unknown,
      callback: (...place: number[]) => void,
    ) => callback(0, 0, this.screen.width, 50),
    getBoundingClientRect: () => [0, 100, this.screen.width, 50],
    compareDocumentPosition: () => 0,
    findNodeAtPoint() {},
    setNativeProps() {},
    setIsJSResponder() {},
    sendAccessibilityEvent() {},
    configureNextLayoutAnimation() {},
    unstable_DefaultEventPriority: 32,
    unstable_DiscreteEventPriority: 2,
    unstable_ContinuousEventPriority: 8,
    unstable_IdleEventPriority: 268_435_456,
    unstable_getCurrentEventPriority: () => 32,
  }

  private createVersion(family: Family, view: string, props: Props, children: ViewNode[]) {
    family.latest = { view, props, children, family }
    return family.latest
  }

  private clone({ family, view }: ViewNode, props: Props, children: ViewNode[]) {
    return this.createVersion(family, view, props, children)
  }
}

/** Merges properties. Null removes one. */
function mergeProps(props: Props, changes: Props): Props {
  const all = Object.entries({ ...props, ...changes })
  return Object.fromEntries(all.filter(([, value]) => value !== null))
}

export const isSwitch = ({ view }: ViewNode) => /Switch$/.test(view)
/** Android and iOS have different names for the property. */
export const isOn = ({ props }: ViewNode): boolean => props.on ?? props.value
export const isModal = ({ view }: ViewNode) => /ModalHostView$/.test(view)

const isText = ({ view }: ViewNode) => /^(RCT)?(Selectable)?(Text|Paragraph)$/.test(view)

/** Returns the text of a text view, or nothing for other views. */
export const textOf = (view: ViewNode): string => (isText(view) ? rawText(view) : '')

const rawText = ({ props, children }: ViewNode): string =>
  (props.text ?? '') + children.map(rawText).join('')
