import { type LinkedGroup, Live } from '../../api/live'
import { answerOf, useFreshLoad } from '../../ui/useLoad'
import { useLive } from '../useLive'

/** Returns the group that is linked to the current room. */
export function useLinkedGroup(): LinkedGroup | null {
  const code = useLive(({ room }) => room?.code)
  const groupId = useLive(({ room }) => room?.groupId)
  // The user may have joined or left the group before returning to this screen.
  const { load } = useFreshLoad(code && groupId ? `${code} ${groupId}` : null, () =>
    Live.linkedGroup(code ?? ''),
  )
  const { group = null } = answerOf(load) ?? {}
  return group && group.convId === groupId ? group : null
}
