import { useSession } from '../../account/session'
import type { Post, SocialComment } from '../../api/social'
import { useFreshLoad } from '../../ui/useLoad'
import { pendingComment } from './pendingComment'
import { withLike } from './useFeed'
import { useLang } from './useLang'

type Discussed<Item> = { item: Item; comments: SocialComment[] }

type Calls<Item> = {
  read: () => Promise<Discussed<Item>>
  send: (text: string, clientId: string) => Promise<unknown>
}

/**
 * A post or signal with its comments. What the user adds shows at once and goes again if it is
 * refused.
 */
export function useDiscussion<Item extends Pick<Post, 'liked' | 'likeCount' | 'commentCount'>>(
  question: string,
  { read, send }: Calls<Item>,
) {
  const lang = useLang()
  const userId = useSession(({ user }) => user?.id)
  const { load, retry, change } = useFreshLoad(`${question} ${userId}`, read, 'discussion')

  /** Keeps the count in step with the list. */
  const changeComments = (update: (comments: SocialComment[]) => SocialComment[]) =>
    change(({ item, comments: before }) => {
      const comments = update(before)
      const commentCount = Math.max(0, (item.commentCount ?? 0) + comments.length - before.length)
      return { item: { ...item, commentCount }, comments }
    })

  async function comment(text: string, clientId: string) {
    const pending = pendingComment(text, userId ?? 0, lang)
    changeComments((comments) => [...comments, pending])
    try {
      await send(text, clientId)
    } catch (error) {
      changeComments((comments) => comments.filter((one) => one !== pending))
      throw error
    }
    void retry() // should this fail, the comment stays as it was written
  }

  const showLike = (liked: boolean) =>
    change(({ item, comments }) => ({ item: withLike(item, liked), comments }))

  return { load, retry, comment, showLike }
}
