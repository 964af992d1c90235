import { create } from 'zustand'
import { useSession } from '../../account/session'
import { type Post, Social } from '../../api/social'
import { useChat } from '../../chat/store/useChat'

const PAGE = 20

export type Scope = 'discover' | 'following'

export type Feed = {
  posts: Post[]
  /** Position of the next page. Null after the last one. */
  cursor: string | null
  /** Position of the newest post at the last reload. Later posts are new. */
  newest: string | null
  status: 'loading' | 'ready' | 'failed'
}

/** Returns a value that changes when a reload finds new posts. */
export const newestOf = ({ newest, posts }: Feed) => newest ?? posts[0]?.id

type FeedState = Record<Scope, Feed> & {
  /** Reloads a feed. The current posts stay visible until then. */
  reload(scope: Scope): Promise<void>
  loadMore(scope: Scope): Promise<void>
  /** Returns whether a reload would show new posts. */
  hasNews(scope: Scope): Promise<boolean>
  /** Called when the user follows or unfollows somebody. */
  followsChanged(): void
  /** Likes or unlikes a post. Returns the state that the service has in the end. */
  like(post: Post): Promise<boolean>
  /** Increases the number of reposts without reloading the feed. */
  reposted(id: number): void
  /** Removes posts that the user can't see any more, such as those of blocked users. */
  drop(isUnwanted: (post: Post) => boolean): void
}

type Like = { desired: boolean; confirmed: boolean; end?: Promise<boolean> }

const blank: Feed = { posts: [], cursor: null, newest: null, status: 'loading' }

/** The posts of the Social tab. */
export const useFeed = create<FeedState>()((set, get) => {
  /** The latest request for each feed. Responses to earlier ones are ignored. */
  const running: Partial<Record<Scope, object>> = {}
  /** Pending likes by post: the state that the user wants, and the one that the service has. */
  const likes = new Map<number, Like>()

  async function load(scope: Scope, cursor: string | null) {
    const load = {}
    running[scope] = load
    set({ [scope]: { ...get()[scope], status: 'loading' } })
    try {
      const page = await readPage(scope, cursor)
      if (running[scope] !== load) return
      const before = cursor ? get()[scope].posts : []
      const posts = removeDuplicates([...before, ...page.posts]).map((post) =>
        withLike(post, likes.get(post.id)?.desired ?? post.liked),
      )
      const newest = cursor ? get()[scope].newest : page.newest
      set({ [scope]: { posts, cursor: page.cursor, newest, status: 'ready' } })
    } catch {
      if (running[scope] === load) set({ [scope]: { ...get()[scope], status: 'failed' } })
    }
  }

  function changePosts(change: (posts: Post[]) => Post[]) {
    const changed = (feed: Feed) => ({ ...feed, posts: change(feed.posts) })
    set(({ discover, following }) => ({
      discover: changed(discover),
      following: changed(following),
    }))
  }

  const changePost = (id: number, change: (post: Post) => Post) =>
    changePosts((posts) => posts.map((post) => (post.id === id ? change(post) : post)))

  const showLike = (id: number, liked: boolean) => changePost(id, (post) => withLike(post, liked))

  async function sendLike(id: number, like: Like): Promise<boolean> {
    try {
      // One request at a time, so that the last tap wins.
      while (like.desired !== like.confirmed) {
        const { desired } = like
        await Social.like(id, desired)
        like.confirmed = desired
      }
    } catch {
      // The request failed, so show the state that the service has.
      if (likes.get(id) === like) showLike(id, like.confirmed)
    }
    if (likes.get(id) === like) likes.delete(id)
    return like.confirmed
  }

  useSession.subscribe(({ user }, { user: before }) => {
    if (user?.id === before?.id) return
    running.discover = running.following = undefined
    likes.clear()
    set({ discover: blank, following: blank })
  })

  useChat.subscribe(({ blockedIds }, before) => {
    if (blockedIds === before.blockedIds || !blockedIds.length) return
    changePosts((posts) => posts.filter(({ author }) => !blockedIds.includes(author.userId)))
  })

  return {
    discover: blank,
    following: blank,

    reload: (scope) => load(scope, null),

    async loadMore(scope) {
      const { status, cursor } = get()[scope]
      if (status !== 'loading' && cursor) await load(scope, cursor)
    },

    async hasNews(scope) {
      const { newest, status, posts } = get()[scope]
      // Reload a feed that failed to load.
      if (status === 'failed' && posts.length === 0) await load(scope, null)
      if (status !== 'ready') return false
      const { list = [] } = await Social.feed({ scope, after: newest, limit: 1 })
      const { newest: now, posts: shown } = get()[scope]
      // Older services don't report the newest position. Compare the first post instead.
      const isNew = list.some(({ id }) => shown.every((post) => post.id !== id))
      return isNew && now === newest
    },

    followsChanged() {
      if (get().following.status !== 'loading') void load('following', null)
    },

    async like({ id, liked = false }) {
      showLike(id, !liked)
      const pendingLike = likes.get(id)
      if (pendingLike?.end) {
        pendingLike.desired = !liked
        return pendingLike.end
      }
      const like: Like = { desired: !liked, confirmed: liked }
      likes.set(id, like)
      like.end = sendLike(id, like)
      return like.end
    },

    reposted: (id) =>
      changePost(id, (post) => ({ ...post, repostCount: (post.repostCount ?? 0) + 1 })),

    drop: (isUnwanted) => changePosts((posts) => posts.filter((post) => !isUnwanted(post))),
  }
})

/** A page can be short because posts are hidden from the user. */
async function readPage(scope: Scope, cursor: string | null): Promise<Omit<Feed, 'status'>> {
  const { list = [], nextCursor, newest = null } = await Social.feed({ scope, cursor, limit: PAGE })
  if (!nextCursor || list.length >= PAGE) return { posts: list, cursor: nextCursor || null, newest }
  const rest = await readPage(scope, nextCursor)
  return { ...rest, posts: [...list, ...rest.posts], newest: newest ?? rest.newest }
}

/** Removes duplicates, because posts move to the next page when new ones arrive. */
function removeDuplicates(posts: readonly Post[]): Post[] {
  return [...new Map(posts.map((post) => [post.id, post])).values()]
}

export function withLike<Liked extends Pick<Post, 'liked' | 'likeCount'>>(
  post: Liked,
  liked = false,
): Liked {
  if (liked === Boolean(post.liked)) return post
  return { ...post, liked, likeCount: Math.max(0, (post.likeCount ?? 0) + (liked ? 1 : -1)) }
}
