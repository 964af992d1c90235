/*
 * Holds the settings that concern only the viewer's side of a group: pinning, muting, clearing the
 * history and leaving. The switches show a change at once and take it back if the store reports
 * that it wasn't done. The two ways out ask for confirmation before anything runs.
 */
import type { GroupDetail } from '../../../api/im'
import { useT } from '../../../i18n/i18n'
import { useStack } from '../../../navigation/useStack'
import { Alert } from '../../../platform/alert'
import { humanError } from '../../../ui/humanError'
import { SwitchRow } from '../../../ui/rows'
import { useBusy } from '../../../ui/useBusy'
import { clearHistory } from '../../actions/clearHistory'
import { useChat } from '../../store/useChat'
import { ActionRow } from './ActionRow'
import { leaveGroup } from './leaveGroup'

type SwitchProps = {
  convId: number
  detail: GroupDetail
  /**
   * Changes only what is displayed; saving is left to the store.
   */
  show: (changes: Partial<GroupDetail>) => void
}

export function OwnSwitches({ convId, detail, show }: SwitchProps) {
  const t = useT()
  return (
    <>
      <SwitchRow
        title={t('置顶聊天')}
        value={detail.pinned}
        onChange={(pinned) => {
          // Shown before the store answers, so the switch doesn't lag behind the finger.
          show({ pinned })
          // A falsy answer restores the old state. Switching from off to on shows `true` first,
          // and a failed save then shows `!true`, which is off again.
          void useChat
            .getState()
            .pin(convId, pinned)
            .then((isDone) => isDone || show({ pinned: !pinned }))
        }}
      />
      <SwitchRow
        title={t('消息免打扰')}
        value={detail.muted}
        onChange={(muted) => {
          // Works like pinning: shown first, and reversed if `mute` reports no success.
          show({ muted })
          void useChat
            .getState()
            .mute(convId, muted)
            .then((isDone) => isDone || show({ muted: !muted }))
        }}
      />
    </>
  )
}

/** Everybody may forget what was said, or go. */
export function WaysOut({ convId, handsOver }: { convId: number; handsOver: boolean }) {
  const t = useT()
  const navigation = useStack()
  const { run } = useBusy()

  // Translates `title` and `message` but not `action`, which must arrive translated because the
  // word for leaving is looked up with an extra context argument. Cancelling has no handler, so it
  // changes nothing.
  const confirm = (title: string, message: string, action: string, onPress: () => void) =>
    Alert.alert(t(title), t(message), [
      { text: t('取消'), style: 'cancel' },
      { text: action, style: 'destructive', onPress },
    ])

  const leave = () =>
    run(async () => {
      // The error is caught here and shown in an alert, so it doesn't reach `run`.
      try {
        await leaveGroup(convId, navigation)
      } catch (error) {
        Alert.alert(t('操作失败'), humanError(error))
      }
    })

  return (
    <>
      <ActionRow
        label="清除聊天记录"
        onPress={() =>
          confirm(
            '清除聊天记录',
            '仅清除你本地看到的历史消息,不影响其他成员。确定?',
            t('清除'),
            () => void clearHistory(convId),
          )
        }
      />
      <ActionRow
        isRed
        label="退出群聊"
        onPress={() =>
          confirm(
            '退出群聊',
            handsOver
              ? '退出后将不再接收该群消息,群主会永久转给其他成员。确定?'
              : '退出后将不再接收该群消息。确定?',
            t('退出', '退出群聊'),
            () => void leave(),
          )
        }
      />
    </>
  )
}
