import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useState } from 'react'
import { Im, type PersonRequest } from '../../../api/im'
import { useT } from '../../../i18n/i18n'
import { humanError } from '../../../ui/humanError'
import { PillButton } from '../../../ui/PillButton'
import { Rows } from '../../../ui/rows'
import { useBusy } from '../../../ui/useBusy'
import { say } from '../../actions/say'
import { PersonRow } from '../../people/PersonRow'

type Props = { convId: number; onDecided: () => void }

/** Who waits to be let into the group; nothing while nobody does. */
export function JoinRequests({ convId, onDecided }: Props) {
  const t = useT()
  const [requests, setRequests] = useState<PersonRequest[]>([])
  const { run } = useBusy()

  const load = useCallback(async () => {
    const answer = await Im.joinRequests(convId).catch(() => null)
    // Without an answer, who waits stays in sight.
    if (answer) setRequests(answer.requests ?? [])
  }, [convId])

  useFocusEffect(useCallback(() => void load(), [load]))

  const decide = (userId: number, action: 'approve' | 'reject') =>
    run(async () => {
      // Another admin may have been faster: the list tells.
      await Im.decideRequest(convId, userId, action).then(onDecided, (error) =>
        say('操作失败', humanError(error)),
      )
      await load()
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
