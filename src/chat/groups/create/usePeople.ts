import { useSession } from '../../../account/session'
import { Im } from '../../../api/im'
import { useLoad } from '../../../ui/useLoad'
import { useChat } from '../../store/useChat'
import { followedPeople } from '../followedPeople'
import { peopleToPick } from './peopleToPick'

/** Whoever cannot be found out is left out. */
async function findPeople() {
  const { conversations } = useChat.getState()
  const [{ friends = [] }, followed] = await Promise.all([
    Im.friends().catch(() => ({ friends: [] })),
    followedPeople().catch(() => []),
  ])
  return peopleToPick(conversations, friends, followed)
}

/** Whom a new group can begin with; null while they are looked for. */
export function usePeople() {
  const userId = useSession(({ user }) => user?.id)
  const { load } = useLoad(`${userId}`, findPeople, 'people')
  return load.status === 'ready' ? load.answer : null
}
