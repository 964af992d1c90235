/*
 * Offers to clear a direct chat, report the peer or block them. Clearing and blocking start only
 * from the destructive button of `confirm`, while reporting starts from a card of reasons.
 * Reporting and blocking share one `run`, and neither sends a request without a peer.
 */
import { useState } from 'react'
import { Im } from '../../../api/im'
import { useT } from '../../../i18n/i18n'
import { useStack } from '../../../navigation/useStack'
import { Alert } from '../../../platform/alert'
import { humanError } from '../../../ui/humanError'
import { toast } from '../../../ui/toast'
import { useBusy } from '../../../ui/useBusy'
import { clearHistory } from '../../actions/clearHistory'
import { ChoiceCard } from '../../groups/ChoiceCard'
import { ActionRow } from '../../groups/info/ActionRow'
import { useChat } from '../../store/useChat'

/**
 * Pairs of the code for the request and its source text. `as const` keeps the codes as literal
 * types, from which `report` derives its parameter; otherwise they would widen to `string`.
 */
const REASONS = [
  ['spam', '垃圾广告'],
  ['harassment', '骚扰辱骂'],
  ['scam', '诈骗'],
  ['other', '其他'],
] as const

type Props = { convId: number; peerId?: number }

/** Forgetting what was said, and what to do about somebody unpleasant. */
export function LastSteps({ convId, peerId }: Props) {
  const t = useT()
  const navigation = useStack()
  const [isReporting, setIsReporting] = useState(false)
  const { run } = useBusy()

  /** One thing at a time; whatever fails is told. */
  const attempt = (work: () => Promise<unknown>) =>
    run(() => work().catch((error) => Alert.alert(t('操作失败'), humanError(error))))

  // `attempt` catches an error inside `run`, so the alert there is what tells the user about a
  // failed report.
  const report = (reason: (typeof REASONS)[number][0]) =>
    attempt(async () => {
      // Comes before the request, so the card is gone whether or not the report succeeds.
      setIsReporting(false)
      if (!peerId) return
      await Im.report({ convId, targetUserId: peerId, reason })
      toast(t('感谢反馈,我们会尽快处理'))
    })

  const block = () =>
    run(async () => {
      if (!peerId) return
      // A refusal arrives as a false answer and not as an error, so it needs its own alert.
      const isDone = await useChat.getState().blockUser(peerId)
      if (isDone) navigation.popTo('ConversationList')
      else Alert.alert(t('操作失败'), t('请稍后重试'))
    })

  // Translates its texts itself, so callers pass source texts. The cancel button has no handler
  // and merely closes the dialog.
  const confirm = (title: string, message: string, action: string, onPress: () => void) =>
    Alert.alert(t(title), t(message), [
      { text: t('取消'), style: 'cancel' },
      { text: t(action), style: 'destructive', onPress },
    ])

  return (
    <>
      <ActionRow
        label="清空聊天记录"
        onPress={() =>
          confirm(
            '清空聊天记录',
            '确定清空与对方的聊天记录?此操作不可恢复。',
            '清空',
            () => void clearHistory(convId),
          )
        }
      />
      <ActionRow label="投诉" onPress={() => setIsReporting(true)} />
      <ActionRow
        isRed
        label="加入黑名单"
        onPress={() => confirm('拉黑', '拉黑后对方将无法再给你发消息', '拉黑', () => void block())}
      />
      {isReporting && (
        <ChoiceCard
          title={t('投诉原因')}
          choices={REASONS.map(([reason, text]) => ({
            label: t(text),
            // Choosing the first entry sends the reason 'spam'.
            onPress: () => void report(reason),
          }))}
          onClose={() => setIsReporting(false)}
        />
      )}
    </>
  )
}
