/*
 * Supplies a screen with a post, its comments and a like action.
 */
import { requireLogin } from '../../account/requireLogin'
import { type Post, Social } from '../../api/social'
import { useDiscussion } from '../kit/useDiscussion'
import { useFeed } from '../kit/useFeed'

/** A post with its comments. */
export function usePost(id: number) {
  const { showLike, ...discussion } = useDiscussion<Post>(`post ${id}`, {
    async read() {
      const { post, comments = [] } = await Social.getPost(id)
      // Rejects the read instead of passing on an undefined item, which the like function and the
      // card could not handle.
      if (!post) throw new Error('an answer without its post')
      return { item: post, comments }
    },
    send: (text, clientId) => Social.comment(id, text, clientId),
  })

  // Shows the flipped like first, then the state that the feed store returns.
  async function like(post: Post) {
    if (!requireLogin()) return
    showLike(!post.liked)
    showLike(await useFeed.getState().like(post))
  }

  return { ...discussion, like }
}
