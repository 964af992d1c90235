/*
 * Loads a post with its comments by the id from the route and hands both to the shared discussion
 * view, with PostCard as the top item.
 */
import { requireLogin } from '../../account/requireLogin'
import { type Post, Social } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { Discussion, useDiscussion } from '../kit/Discussion'
import { useFeed } from '../kit/useFeed'
import { PostCard } from './PostCard'

/** The screen of a post with its comments. */
export function PostDetail() {
  const t = useT()
  const { id } = useParams('PostDetail')
  // showLike is split off for the like function below. The remaining state and actions go to
  // Discussion as props.
  const { showLike, ...discussion } = useDiscussion<Post>(`post ${id}`, {
    read: () => Social.getPost(id).then(({ post, comments }) => ({ item: post, comments })),
    send: (text, clientId) => Social.comment(id, text, clientId),
  })

  // Flips the like at once, so the tap is answered before the network is. The store's result then
  // replaces the guess. Without a login it stops before anything changes on screen.
  async function like(post: Post) {
    if (!requireLogin()) return
    showLike(!post.liked)
    showLike(await useFeed.getState().like(post))
  }

  return (
    <Discussion
      {...discussion}
      title={t('动态详情')}
      missing={t('内容不存在或已删除')}
      authorOf={({ author }) => author.userId}
      card={(post, writeComment) => (
        <PostCard post={post} onLike={() => void like(post)} onComment={writeComment} />
      )}
    />
  )
}
