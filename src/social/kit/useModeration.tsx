import { type ReactNode, useState } from 'react'
import { requireLogin } from '../../account/requireLogin'
import { Radar, type ReportReason, Social } from '../../api/social'
import { useChat } from '../../chat/store/useChat'
import { useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { DialogCard } from '../../ui/DialogCard'
import { humanError } from '../../ui/humanError'
import { toast } from '../../ui/toast'
import { DialogRow } from './DialogRow'
import { ReportSheet } from './ReportSheet'
import { useFeed } from './useFeed'

/** What a user may report. Only one with a handle offers to block its author. */
export type ModerationTarget = { kind: 'post' | 'user' | 'signal'; id: number; handle?: string }

type Callbacks = {
  onBlocked?: (handle: string) => void
  onReported?: (target: ModerationTarget) => void
}

/** Reporting and blocking. The screen draws `sheets` once, above its content. */
export function useModeration({ onBlocked, onReported }: Callbacks = {}): {
  openMore: (target: ModerationTarget) => void
  sheets: ReactNode
} {
  const t = useT()
  const [open, setOpen] = useState<{ sheet: 'more' | 'report'; target: ModerationTarget }>()
  const [busy, setBusy] = useState(false)
  const close = () => setOpen(undefined)

  function confirmBlock(handle: string) {
    close()
    if (!requireLogin()) return
    Alert.alert(t('拉黑'), t('拉黑后对方将无法再给你发消息'), [
      { text: t('取消'), style: 'cancel' },
      { text: t('拉黑'), style: 'destructive', onPress: () => void block(handle) },
    ])
  }

  async function block(handle: string) {
    try {
      await Social.block({ handle })
      useFeed.getState().drop(({ author }) => author.handle === handle)
      void useChat.getState().loadBlocks() // chats and live rooms leave them out, too
      toast(t('已拉黑'))
      onBlocked?.(handle)
    } catch (error) {
      toast(humanError(error))
    }
  }

  async function report(target: ModerationTarget, reason: ReportReason) {
    if (!requireLogin()) return close()
    setBusy(true)
    const { kind, id: targetId } = target
    try {
      if (kind === 'signal') await Radar.report({ targetType: kind, targetId, reason })
      else await Social.report({ targetType: kind, targetId, reason })
      if (kind === 'post') useFeed.getState().drop(({ id }) => id === targetId)
      toast(t('已举报'))
      onReported?.(target)
    } catch (error) {
      toast(humanError(error))
    }
    setBusy(false)
    close()
  }

  return {
    openMore: (target) => setOpen({ sheet: 'more', target }),
    sheets: open && (
      <DialogCard withCancel onClose={close}>
        {open.sheet === 'more' ? (
          <MoreRows
            {...open.target}
            onReport={() => setOpen({ ...open, sheet: 'report' })}
            onBlock={confirmBlock}
          />
        ) : (
          <ReportSheet busy={busy} onSubmit={(reason) => report(open.target, reason)} />
        )}
      </DialogCard>
    ),
  }
}

type MoreProps = { handle?: string; onReport: () => void; onBlock: (handle: string) => void }

function MoreRows({ handle, onReport, onBlock }: MoreProps) {
  const t = useT()
  return (
    <>
      <DialogRow icon="flag" label={t('举报')} onPress={onReport} />
      {!!handle && (
        <DialogRow danger icon="shield" label={t('拉黑作者')} onPress={() => onBlock(handle)} />
      )}
    </>
  )
}
