import { type LinkedGroup, Live } from '../../api/live'
import { answerOf, useFreshLoad } from '../../ui/useLoad'
import { useLive } from '../useLive'

/** The group that the held room is linked to, as the service describes it to me. */
export function useLinkedGroup(): LinkedGroup | null {
  const code = useLive(({ room }) => room?.code)
  const groupId = useLive(({ room }) => room?.groupId)
  // Whoever comes back from the group may have joined or left it.
  const { load } = useFreshLoad(code && groupId ? `${code} ${groupId}` : null, () =>
    Live.linkedGroup(code ?? ''),
  )
  const { group = null } = answerOf(load) ?? {}
  return group && group.convId === groupId ? group : null
}
