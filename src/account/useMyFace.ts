import { Social } from '../api/social'
import { useFreshLoad } from '../ui/useLoad'
import { useSession } from './session'

/** The signed-in user for `PersonAvatar`: the own picture once it is known. */
export function useMyFace() {
  const userId = useSession(({ user }) => user?.id)
  const { load } = useFreshLoad(userId ? 'my face' : null, Social.profile)
  return { userId, avatarUrl: load.status === 'ready' ? load.answer.profile?.avatarUrl : null }
}
