import { useRef } from 'react'
import { type GroupSettings, Im } from '../../../api/im'
import { showMessage } from '../../../ui/dialogs'
import { humanError } from '../../../ui/humanError'
import { useGroup } from '../useGroup'

/** A group with functions to change its settings. */
export function useGroupSettings(convId: number) {
  const { show, reload, ...group } = useGroup(convId)
  const pending = useRef(0)

  /** Optimistic update: refused values are reverted. */
  async function change(values: Parameters<typeof show>[0], request: () => Promise<unknown>) {
    show(values)
    pending.current += 1
    await request().catch((error) => void showMessage('保存失败', humanError(error)))
    pending.current -= 1
    // Keeps other pending changes on screen.
    if (pending.current === 0) await reload()
  }

  return {
    ...group,
    reload,
    change,
    patch: (changes: Partial<GroupSettings>) =>
      change(changes, () => Im.updateGroup(convId, changes)),
  }
}

export type Patch = ReturnType<typeof useGroupSettings>['patch']
