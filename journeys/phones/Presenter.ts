import { wait } from '../../src/platform/durations'
import { isModal, type ShadowTree, type ViewNode } from './ShadowTree'

type Shown = {
  layer: unknown
  visible: boolean
  state: 'open' | 'closing' | 'refused'
  /** Whether screenshots were blocked when it opened. */
  blockedScreenshots: boolean
}

const SLIDE_MS = 450

const isCover = ({ props }: ViewNode) => /^(app-lock|privacy-cover)$/.test(props.testID)

/**
 * Puts modals and pickers on the screen. An iPhone shows one at a time over the same layer: another one
 * that opens meanwhile never shows, and the app is not told. A modal that closes below another one, even
 * one that is sliding away, stays on the screen without its content.
 */
export class Presenter {
  private readonly modals = new Map<unknown, Shown>()
  private cover?: ViewNode['family']

  constructor(
    private readonly tree: ShadowTree,
    private readonly isIos: boolean,
    private readonly blocksScreenshots: () => boolean,
    private readonly reportError: (text: string) => void,
  ) {}

  /** Whether the children of a view are visible. Only false for closed modals. */
  readonly shows = (view: ViewNode) =>
    !isModal(view) || this.modals.get(view.family)?.state === 'open'

  readonly blockedScreenshots = (modal: ViewNode) =>
    this.modals.get(modal.family)?.blockedScreenshots ?? false

  /** Reports modals that open above the app lock, where anybody could use them. */
  private reportModalsAboveLock(requested: Iterable<ViewNode['family']>) {
    const [cover, above = []] = [...this.tree.views()].find(([view]) => isCover(view)) ?? []
    const isUp = cover !== undefined && this.cover === cover.family
    this.cover = cover?.family
    for (const family of requested) {
      const isNew = !this.modals.get(family)?.visible
      const isLock = above.some((view) => view.family === family)
      if (isUp && isNew && !isLock) this.reportError('A modal opened above the lock')
    }
  }

  update() {
    const requested = new Map<ViewNode['family'], ViewNode | undefined>()
    for (const [view, above] of this.tree.views()) {
      if (isModal(view) && view.props.visible !== false)
        requested.set(view.family, above.find(isModal))
    }
    for (const [family, modal] of this.modals) {
      if (modal.visible && !requested.has(family as ViewNode['family'])) {
        this.dismiss(family as ViewNode['family'], modal)
      }
    }
    this.reportModalsAboveLock(requested.keys())
    for (const [family, parent] of requested) {
      if (!this.modals.get(family)?.visible) this.present(family, parent?.family)
    }
  }

  private present(family: ViewNode['family'], layer: unknown) {
    const isTaken = this.isCovered(layer)
    const state = isTaken ? 'refused' : 'open'
    this.modals.set(family, {
      layer,
      visible: true,
      state,
      blockedScreenshots: this.blocksScreenshots(),
    })
    if (!isTaken) setTimeout(() => this.tree.send(family, 'topShow'), SLIDE_MS)
  }

  private isCovered(layer: unknown) {
    const others = [...this.modals.values()].filter(({ state }) => state !== 'refused')
    return this.isIos && others.some((other) => other.layer === layer)
  }

  /** A picker or share sheet of the system, which returns its result when it begins to slide away. */
  async showPicker<Result>(result: Result): Promise<Result> {
    const isUp = ([, { state }]: [unknown, Shown]) => state === 'open'
    const [top] = [...this.modals].filter(isUp).at(-1) ?? []
    if (this.isCovered(top)) {
      this.reportError('A picker opened while a modal was sliding away')
      return new Promise(() => {})
    }
    const picker: Shown = { layer: top, visible: false, state: 'open', blockedScreenshots: false }
    this.modals.set(picker, picker)
    await wait(3 * SLIDE_MS) // The user takes a moment to choose.
    picker.state = 'closing'
    void wait(SLIDE_MS).then(() => this.modals.delete(picker))
    return result
  }

  private dismiss(family: ViewNode['family'], modal: Shown) {
    modal.visible = false
    if (modal.state === 'refused') return void this.modals.delete(family)
    if (this.isCovered(family)) this.reportError('An empty modal covers the app')
    modal.state = 'closing'
    setTimeout(() => {
      if (this.modals.get(family) === modal) this.modals.delete(family)
      this.tree.send(family, 'topDismiss')
    }, SLIDE_MS)
  }
}
