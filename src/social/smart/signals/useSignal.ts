import { useSession } from '../../../account/session'
import { Radar, type RadarSignal, type SocialComment } from '../../../api/social'
import { useLoad } from '../../../ui/useLoad'
import { withLike } from '../../feed/useFeed'
import { useLang } from '../../feed/useLang'
import { pendingComment } from '../../kit/pendingComment'

type Discussed = { signal: RadarSignal; comments: SocialComment[] }

async function read(id: number | string): Promise<Discussed> {
  const { signal, comments = [] } = await Radar.signal(id)
  if (!signal) throw new Error('an answer without its signal')
  return { signal, comments }
}

/** A signal with its comments. A new comment shows at once and goes again if it is refused. */
export function useSignal(id: number | string) {
  const lang = useLang()
  const userId = useSession(({ user }) => user?.id)
  const { load, retry, change } = useLoad(`${id} ${userId}`, () => read(id))

  const showLike = (_: number, liked: boolean) =>
    change((now) => ({ ...now, signal: withLike(now.signal, liked) }))

  async function comment(signalId: number, text: string, clientId: string) {
    const pending = pendingComment(text, userId ?? 0, lang)
    change(({ signal, comments }) => ({
      signal: { ...signal, commentCount: (signal.commentCount ?? 0) + 1 },
      comments: [...comments, pending],
    }))
    try {
      const { commentCount } = await Radar.comment(signalId, text, clientId)
      change((now) => ({
        ...now,
        signal: { ...now.signal, commentCount: commentCount ?? now.signal.commentCount },
      }))
    } catch (error) {
      change(({ signal, comments }) => ({
        signal: { ...signal, commentCount: Math.max(0, (signal.commentCount ?? 0) - 1) },
        comments: comments.filter((one) => one !== pending),
      }))
      throw error
    }
  }

  return { load, retry, showLike, comment }
}
