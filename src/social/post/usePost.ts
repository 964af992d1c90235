import { requireLogin } from '../../account/requireLogin'
import { useSession } from '../../account/session'
import { type Post, Social, type SocialComment } from '../../api/social'
import { useFreshLoad } from '../../ui/useLoad'
import { useFeed, withLike } from '../feed/useFeed'
import { useLang } from '../feed/useLang'
import { pendingComment } from '../kit/pendingComment'

type Discussed = { post: Post; comments: SocialComment[] }

async function read(id: number): Promise<Discussed> {
  const { post, comments = [] } = await Social.getPost(id)
  if (!post) throw new Error('an answer without its post')
  return { post, comments }
}

/** A post with its comments. What the user adds shows at once and goes again if it is refused. */
export function usePost(id: number) {
  const lang = useLang()
  const userId = useSession(({ user }) => user?.id)
  const { load, retry, change } = useFreshLoad(`${id} ${userId}`, () => read(id))

  const showLike = (liked: boolean) =>
    change((now) => ({ ...now, post: withLike(now.post, liked) }))

  async function like(post: Post) {
    if (!requireLogin()) return
    showLike(!post.liked)
    showLike(await useFeed.getState().like(post))
  }

  async function comment(text: string, clientId: string) {
    const pending = pendingComment(text, userId ?? 0, lang)
    change((now) => withComments(now, [...now.comments, pending]))
    try {
      await Social.comment(id, text, clientId)
    } catch (error) {
      change((now) =>
        withComments(
          now,
          now.comments.filter((one) => one !== pending),
        ),
      )
      throw error
    }
    // Should this fail, the comment stays as it was written.
    void read(id)
      .then((fresh) => change(() => fresh))
      .catch(() => {})
  }

  return { load, retry, like, comment }
}

/** Keeps the post's count in step with the list. */
function withComments({ post, comments: before }: Discussed, comments: SocialComment[]): Discussed {
  const commentCount = Math.max(0, (post.commentCount ?? 0) + comments.length - before.length)
  return { post: { ...post, commentCount }, comments }
}
