import { isModal, type ShadowTree, type ViewNode } from './ShadowTree'

type Shown = {
  over: unknown
  visible: boolean
  state: 'up' | 'leaving' | 'refused'
  /** Whether pictures of the screen were forbidden when it opened. */
  wasGuarded: boolean
}

const SLIDE_MS = 450

const isCover = ({ props }: ViewNode) => /^(app-lock|privacy-cover)$/.test(props.testID)

/**
 * Puts modals on the screen. An iPhone shows one at a time over the same layer. What asks for its place
 * while another is up, or still slides away, never shows: nobody is told, and nobody asks again.
 */
export class Presenter {
  private readonly modals = new Map<ViewNode['family'], Shown>()
  private cover?: ViewNode['family']

  constructor(
    private readonly tree: ShadowTree,
    private readonly oneAtATime: boolean,
    private readonly isGuarded: () => boolean,
    private readonly complain: (text: string) => void,
  ) {}

  /** Whether what stands in a view is on the screen: true for all but modals. */
  readonly shows = (view: ViewNode) =>
    !isModal(view) || this.modals.get(view.family)?.state === 'up'

  readonly wasGuarded = (modal: ViewNode) => this.modals.get(modal.family)?.wasGuarded ?? false

  /** Whoever holds a locked phone could read and answer it. */
  private judge(asked: Iterable<ViewNode['family']>) {
    const [cover, above = []] = [...this.tree.views()].find(([view]) => isCover(view)) ?? []
    const isUp = cover !== undefined && this.cover === cover.family
    this.cover = cover?.family
    for (const family of asked) {
      const isNew = !this.modals.get(family)?.visible
      const isLock = above.some((view) => view.family === family)
      if (isUp && isNew && !isLock) this.complain('A modal opened above the lock')
    }
  }

  follow() {
    const asked = new Map<ViewNode['family'], ViewNode | undefined>()
    for (const [view, above] of this.tree.views()) {
      if (isModal(view) && view.props.visible !== false) asked.set(view.family, above.find(isModal))
    }
    for (const [family, modal] of this.modals) {
      if (modal.visible && !asked.has(family)) this.dismiss(family, modal)
    }
    this.judge(asked.keys())
    for (const [family, parent] of asked) {
      if (!this.modals.get(family)?.visible) this.present(family, parent?.family)
    }
  }

  private present(family: ViewNode['family'], over: unknown) {
    const others = [...this.modals.values()].filter((modal) => modal.state !== 'refused')
    const isTaken = this.oneAtATime && others.some((modal) => modal.over === over)
    const state = isTaken ? 'refused' : 'up'
    this.modals.set(family, { over, visible: true, state, wasGuarded: this.isGuarded() })
    if (!isTaken) setTimeout(() => this.tree.send(family, 'topShow'), SLIDE_MS)
  }

  private dismiss(family: ViewNode['family'], modal: Shown) {
    modal.visible = false
    if (modal.state === 'refused') return void this.modals.delete(family)
    modal.state = 'leaving'
    setTimeout(() => {
      if (this.modals.get(family) === modal) this.modals.delete(family)
      this.tree.send(family, 'topDismiss')
    }, SLIDE_MS)
  }
}
