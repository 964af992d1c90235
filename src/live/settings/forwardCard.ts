/*
 * Sends one card to chats in turn, and goes on after a failure. A toast reports full success, an
 * alert the counts.
 */
import { sessionGuard } from '../../api/sessionGuard'
import { useChat } from '../../chat/store/useChat'
import { fmtT, translated } from '../../i18n/i18n'
import { showMessage } from '../../ui/dialogs'
import { localizeMsg } from '../../ui/humanError'
import { toast } from '../../ui/toast'

type Card =
  { type: 'live'; target: { code: string } } | { type: 'group'; target: { convId: number } }

/** Sends a card to several chats, and shows the result. */
export async function forwardCard({ type, target }: Card, convIds: readonly number[]) {
  const isSameSession = sessionGuard()
  const failures: string[] = []
  for (const convId of convIds) {
    const result = await useChat.getState().sendCard(convId, type, target)
    // After a change of session, the remaining chats are skipped and no result is shown.
    if (!isSameSession()) return
    if (!result.ok) failures.push(result.message)
  }
  // Several failures share one alert, which gives the last reason. With 5 chats and 2 failures,
  // its counts are 3 and 2.
  const reason = failures.at(-1)
  if (!failures.length) return toast(translated('已转发'))
  void showMessage(
    fmtT(translated('已转发 {a} 个,{b} 个失败'), {
      a: convIds.length - failures.length,
      b: failures.length,
    }),
    reason && localizeMsg(reason),
  )
}
