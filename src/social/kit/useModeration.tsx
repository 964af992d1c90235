/*
 * Lets the user report a post, signal or user, or block an author, through a dialog with two
 * steps. `openMore` stores the target and shows the first step, where the user picks reporting or
 * blocking; reporting swaps in the list of reasons for the same target. Both actions need a login,
 * call the service, and only after it accepts do they remove posts from the loaded feeds and tell
 * the caller. A failure ends in a toast and leaves the feeds as they are.
 */
import { type ReactNode, useState } from 'react'
import { StyleSheet } from 'react-native'
import { requireLogin } from '../../account/requireLogin'
import { Radar, type ReportReason, Social } from '../../api/social'
import { useChat } from '../../chat/store/useChat'
import { useT } from '../../i18n/i18n'
import { DialogCard } from '../../ui/DialogCard'
import { askToConfirm } from '../../ui/dialogs'
import { humanError } from '../../ui/humanError'
import { Icon, type IconName } from '../../ui/Icon'
import { Heading, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, inRow, S } from '../../ui/theme'
import { toast } from '../../ui/toast'
import { useBusy } from '../../ui/useBusy'
import { useFeed } from './useFeed'

/** A post, signal or user to report. Only authors with a handle can be blocked. */
type ModerationTarget = { kind: 'post' | 'user' | 'signal'; id: number; handle?: string }

type Callbacks = { onBlocked?: (handle: string) => void; onReported?: () => void }

/**
 * The keys go to the service. The labels are translated when the sheet is rendered.
 */
const REASONS: readonly { key: ReportReason; label: string }[] = [
  { key: 'spam', label: '垃圾信息 / 广告' },
  { key: 'scam', label: '诈骗 / 欺诈' },
  { key: 'abuse', label: '辱骂 / 骚扰' },
  { key: 'illegal', label: '违法 / 违规内容' },
  { key: 'other', label: '其他' },
]

/** Reports and blocks. The screen has to render `sheets` once, above its content. */
export function useModeration({ onBlocked, onReported }: Callbacks = {}): {
  openMore: (target: ModerationTarget) => void
  sheets: ReactNode
} {
  const t = useT()
  // Holds both the step and its target, so the second step knows what was picked in the first.
  // Undefined means that no dialog is shown.
  const [open, setOpen] = useState<{ sheet: 'more' | 'report'; target: ModerationTarget }>()
  const { busy, run } = useBusy()
  const close = () => setOpen(undefined)

  async function block(handle: string) {
    // The sheet closes before the login check and the confirmation, so it is gone even if the user
    // then cancels.
    close()
    if (!requireLogin()) return
    const message = t('拉黑后对方将无法再给你发消息')
    if (!(await askToConfirm(t('拉黑'), message, t('拉黑'), { style: 'destructive' }))) return
    try {
      await Social.block({ handle })
      // Matches by handle, because a target carries no user ID of its author. This takes all
      // loaded posts of that author out of both feeds at once, without a reload.
      useFeed.getState().drop(({ author }) => author.handle === handle)
      void useChat.getState().loadBlocks() // also hides them in chats and live rooms
      toast(t('已拉黑'))
      onBlocked?.(handle)
    } catch (error) {
      toast(humanError(error))
    }
  }

  async function report({ kind, id: targetId }: ModerationTarget, reason: ReportReason) {
    // Without a login nothing is sent, and the sheet closes here because the call at the end isn't
    // reached.
    if (!requireLogin()) return close()
    try {
      // Signals are reported through the radar service, posts and users through the social one.
      if (kind === 'signal') await Radar.report({ targetType: kind, targetId, reason })
      else await Social.report({ targetType: kind, targetId, reason })
      // Only posts are in the feeds. The ID of a reported user or signal could equal that of an
      // unrelated post, which would then vanish.
      if (kind === 'post') useFeed.getState().drop(({ id }) => id === targetId)
      toast(t('已举报'))
      onReported?.()
    } catch (error) {
      toast(humanError(error))
    }
    // Runs after a failure too, so the user has to open the dialog again to retry.
    close()
  }

  function choices({ sheet, target }: NonNullable<typeof open>) {
    const { handle } = target
    if (sheet === 'more') {
      return (
        <>
          <Choice
            icon="flag"
            label={t('举报')}
            onPress={() => setOpen({ target, sheet: 'report' })}
          />
          {!!handle && (
            <Choice danger icon="shield" label={t('拉黑作者')} onPress={() => void block(handle)} />
          )}
        </>
      )
    }
    // While `busy` is true, the reasons are disabled, so a second tap doesn't send another report.
    return <ReportSheet busy={busy} onSubmit={(key) => void run(() => report(target, key))} />
  }

  return {
    openMore: (target) => setOpen({ sheet: 'more', target }),
    sheets: open && (
      <DialogCard withCancel onClose={close}>
        {choices(open)}
      </DialogCard>
    ),
  }
}

type ReportProps = { busy: boolean; onSubmit: (reason: ReportReason) => void }

function ReportSheet({ busy, onSubmit }: ReportProps) {
  const t = useT()
  return (
    <>
      <Heading style={styles.title}>{t('举报')}</Heading>
      <Text style={styles.hint}>{t('我们会在 24 小时内处理')}</Text>
      {REASONS.map(({ key, label }) => (
        <Choice
          key={key}
          icon="flag"
          label={t(label)}
          disabled={busy}
          onPress={() => onSubmit(key)}
        />
      ))}
    </>
  )
}

type ChoiceProps = {
  icon: IconName
  label: string
  onPress: () => void
  disabled?: boolean
  /** Style of destructive actions. */
  danger?: boolean
}

const Choice = ({ icon, label, onPress, disabled, danger }: ChoiceProps) => (
  <Touch disabled={disabled} onPress={onPress} style={[styles.row, disabled && S.btnDisabled]}>
    <Icon name={icon} size={18} color={danger ? color.redInk : color.muted} />
    <Text style={[styles.label, danger && S.red]}>{label}</Text>
  </Touch>
)

const styles = StyleSheet.create({
  title: { marginTop: 12, fontSize: 18, fontWeight: '700' },
  hint: { marginTop: 4, marginBottom: 8, fontSize: 13, color: color.muted },
  row: {
    ...inRow,
    gap: 12,
    paddingVertical: 14,
    borderBottomWidth: 1,
    borderBottomColor: color.border,
  },
  label: { flex: 1, fontSize: 15, fontWeight: '600' },
})
