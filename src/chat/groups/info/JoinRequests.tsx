/*
 * Lists the people who asked to join a group and lets an admin approve or reject each one. A
 * decision is sent, then the caller is told through `onDecided`, and last the list is loaded
 * again.
 */
import { Im } from '../../../api/im'
import { useT } from '../../../i18n/i18n'
import { showMessage } from '../../../ui/dialogs'
import { humanError } from '../../../ui/humanError'
import { PillButton } from '../../../ui/PillButton'
import { Rows } from '../../../ui/rows'
import { useBusy } from '../../../ui/useBusy'
import { answerOf, useFreshLoad } from '../../../ui/useLoad'
import { PersonRow } from '../../people/PersonRow'

type Props = { convId: number; onDecided: () => void }

/** Pending requests to join. Renders nothing without any. */
export function JoinRequests({ convId, onDecided }: Props) {
  const t = useT()
  const fetchRequests = async () => (await Im.joinRequests(convId)).requests ?? []
  const { load, retry } = useFreshLoad(String(convId), fetchRequests)
  // No answer yet counts as an empty list, so nothing is drawn until there are requests to show.
  const requests = answerOf(load) ?? []
  const { run } = useBusy()

  // The two handlers of `then` split the outcome: `onDecided` runs only if the decision was
  // accepted, and a failure is shown as a message.
  const decide = (userId: number, action: 'approve' | 'reject') =>
    run(async () => {
      // Another admin may have decided already, so the list reloads.
      await Im.decideRequest(convId, userId, action).then(
        onDecided,
        (error) => void showMessage('操作失败', humanError(error)),
      )
      // Reached after a failure too, because the handler above has already dealt with the error.
      // Moving it into the success branch would keep outdated requests on screen.
      await retry()
    })

  if (requests.length === 0) return null
  return (
    <Rows title={`${t('加群申请')} · ${requests.length}`}>
      {requests.map((request) => (
        <PersonRow
          key={request.userId}
          person={request}
          note={request.note}
          style={{ paddingHorizontal: 0 }}
        >
          <PillButton quiet label={t('拒绝')} onPress={() => decide(request.userId, 'reject')} />
          <PillButton label={t('通过')} onPress={() => decide(request.userId, 'approve')} />
        </PersonRow>
      ))}
    </Rows>
  )
}
