/*
 * Holds the data and the screen of a post or signal with its comments. useDiscussion loads both as
 * one answer and updates that answer for likes and new comments, while Discussion takes the hook's
 * result and draws the card, the list and the composer. A comment travels from the composer to the
 * hook, which appends it, sends it and then reloads.
 */
import { type ReactNode, useRef } from 'react'
import { ScrollView } from 'react-native'
import { useSession } from '../../account/session'
import type { Post, SocialComment } from '../../api/social'
import { isChinese } from '../../i18n/i18n'
import { LoadState } from '../../ui/EmptyState'
import { Screen } from '../../ui/headers'
import type { TextInputRef } from '../../ui/TextInput'
import { useFreshLoad } from '../../ui/useLoad'
import { CommentComposer } from './CommentComposer'
import { CommentList } from './CommentList'
import { withLike } from './useFeed'
import { useLang } from './useLang'

type Discussed = Pick<Post, 'liked' | 'likeCount' | 'commentCount'>

type Calls<Item> = {
  read: () => Promise<{ item?: Item; comments?: SocialComment[] }>
  send: (text: string, clientId: string) => Promise<unknown>
}

/**
 * Loads a post or signal with its comments. New comments appear immediately and disappear if the service
 * rejects them.
 */
export function useDiscussion<Item extends Discussed>(about: string, { read, send }: Calls<Item>) {
  const lang = useLang()
  const userId = useSession(({ user }) => user?.id)
  async function readAll() {
    const { item, comments = [] } = await read()
    // Past this check the answer has an item, so the code that uses it needs no test for a missing
    // one.
    if (!item) throw new Error('Could not load the post or signal: the response has none')
    return { item, comments }
  }
  // The user id is part of the key, because `liked` depends on who is asking.
  const { load, retry, change } = useFreshLoad(`${about} ${userId}`, readAll, 'discussion')

  /** Updates the number of comments. */
  const changeComments = (update: (comments: SocialComment[]) => SocialComment[]) =>
    change(({ item, comments: before }) => {
      const comments = update(before)
      // Shifts the count by the difference instead of using the list's length, since the service
      // may count more comments than it returned. With a count of 40 and 20 loaded, adding one
      // gives 41.
      const commentCount = Math.max(0, (item.commentCount ?? 0) + comments.length - before.length)
      return { item: { ...item, commentCount }, comments }
    })

  async function comment(text: string, clientId: string) {
    // The negative id from the clock serves as the list key until the reload brings the stored
    // comment.
    const pending: SocialComment = {
      id: -Date.now(),
      userId: userId ?? 0,
      handle: '',
      displayName: isChinese(lang) ? '我' : 'Me', // not shown through the tables
      text,
      createdAt: new Date().toISOString(),
    }
    changeComments((comments) => [...comments, pending])
    try {
      await send(text, clientId)
    } catch (error) {
      // Finds the comment by object identity, so others with the same text stay. If the list was
      // replaced meanwhile, nothing is removed and the count doesn't change.
      changeComments((comments) => comments.filter((comment) => comment !== pending))
      // Thrown on so that CommentComposer shows the error and keeps the draft.
      throw error
    }
    void retry() // If the reload fails, keep the comment as it was typed.
  }

  const showLike = (liked: boolean) =>
    change(({ item, comments }) => ({ item: withLike(item, liked), comments }))

  return { about, load, retry, comment, showLike }
}

/**
 * Derived from the hook's return type, so a screen can spread the hook's result into Discussion
 * after taking out showLike.
 */
type Props<Item extends Discussed> = Omit<ReturnType<typeof useDiscussion<Item>>, 'showLike'> & {
  title: string
  /** Shown if the post or signal doesn't exist. */
  missing: string
  /** Renders the post or signal. */
  card: (item: Item, writeComment: () => void) => ReactNode
  authorOf?: (item: Item) => number
}

/** The screen of a post or signal with its comments. */
export function Discussion<Item extends Discussed>(props: Props<Item>) {
  const { about, load, retry, comment, title, missing, card, authorOf } = props
  // Links the card to the composer: the card's second argument focuses the field through this ref,
  // which is empty until the composer is mounted.
  const field = useRef<TextInputRef>(null)
  return (
    <Screen title={title}>
      {load.status === 'ready' ? (
        <>
          <ScrollView
            keyboardShouldPersistTaps="handled"
            contentContainerStyle={{ paddingBottom: 24 }}
          >
            {card(load.answer.item, () => field.current?.focus())}
            <CommentList comments={load.answer.comments} authorId={authorOf?.(load.answer.item)} />
          </ScrollView>
          <CommentComposer about={about} inputRef={field} onSubmit={comment} />
        </>
      ) : (
        <LoadState load={load} missing={missing} onRetry={retry} />
      )}
    </Screen>
  )
}
