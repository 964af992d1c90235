import { useRef } from 'react'
import { ScrollView, View } from 'react-native'
import { requireLogin } from '../../account/requireLogin'
import { useSession } from '../../account/session'
import type { Post } from '../../api/social'
import { tokenDetailTarget } from '../../chains/tokenKeys'
import { useT } from '../../i18n/i18n'
import type { RouteParams } from '../../navigation/routes'
import { useStack } from '../../navigation/useStack'
import { usePerpSheet } from '../../trade/perp/usePerpSheet'
import { SubHeader } from '../../ui/headers'
import { LoadNote } from '../../ui/Note'
import type { TextInputRef } from '../../ui/TextInput'
import { S } from '../../ui/theme'
import { CommentComposer } from '../kit/CommentComposer'
import { CommentList } from '../kit/CommentList'
import { quoteOf } from '../kit/quoteOf'
import { deedOf, toldOf } from '../kit/tellTrade'
import { useLang } from '../kit/useLang'
import { useModeration } from '../kit/useModeration'
import { PostCard } from './PostCard'
import { usePost } from './usePost'

type Props = { route: { params: RouteParams['PostDetail'] } }

/** A post and what others say about it. */
export function PostDetail({ route }: Props) {
  const t = useT()
  const { load, retry, like, comment } = usePost(route.params.id)
  const commentField = useRef<TextInputRef>(null)

  return (
    <View style={S.screen}>
      <SubHeader title={t('动态详情')} />
      {load.status === 'ready' ? (
        <>
          <ScrollView
            keyboardShouldPersistTaps="handled"
            contentContainerStyle={{ paddingBottom: 24 }}
          >
            <OpenPost
              post={load.answer.item}
              onLike={() => void like(load.answer.item)}
              onComment={() => commentField.current?.focus()}
            />
            <View style={{ paddingHorizontal: 16 }}>
              <CommentList
                comments={load.answer.comments}
                authorId={load.answer.item.author.userId}
              />
            </View>
          </ScrollView>
          <CommentComposer
            about={`post ${route.params.id}`}
            inputRef={commentField}
            onSubmit={comment}
            requireLogin={requireLogin}
          />
        </>
      ) : (
        <LoadNote load={load} missing={t('内容不存在或已删除')} onRetry={retry} />
      )}
    </View>
  )
}

type OpenPostProps = { post: Post; onLike: () => void; onComment: () => void }

/** The post's card with all that can be done from it. */
function OpenPost({ post, onLike, onComment }: OpenPostProps) {
  const lang = useLang()
  const { goBack, navigate, push } = useStack()
  const isOwn = useSession(({ user }) => user?.id === post.author.userId)
  const { openMore, sheets } = useModeration({ onBlocked: goBack, onReported: goBack })
  const { openContract, perpSheet } = usePerpSheet()
  const { id, author, quote, symbol, chain, tokenKey, tradeEventId, side, category, action } = post
  const token = tokenDetailTarget(tokenKey, symbol, { chain })
  const isContract = tokenKey?.toLowerCase().startsWith('perp:')
  const hasNote = isOwn && post.kind === 'trade' && tradeEventId && tokenKey && chain

  function openQuote() {
    if (quote?.ref == null) return
    push(quote.kind === 'signal' ? 'SignalDetail' : 'PostDetail', { id: quote.ref })
  }

  function repost() {
    if (!requireLogin()) return
    navigate('Compose', { repost: { kind: 'post', id, preview: quoteOf(post, lang) } })
  }

  return (
    <>
      <PostCard
        post={post}
        lang={lang}
        onAuthor={() => push('Profile', { handle: author.handle })}
        onQuote={openQuote}
        onLike={onLike}
        onComment={onComment}
        onRepost={repost}
        onMore={isOwn ? undefined : () => openMore({ kind: 'post', id, handle: author.handle })}
        onOpenContract={
          isContract ? () => void openContract(tokenKey, symbol, deedOf(post).side) : undefined
        }
        onWriteNote={
          hasNote
            ? () =>
                navigate('Compose', {
                  prefill: {
                    tokenKey,
                    symbol,
                    chain,
                    tradeEventId,
                    side,
                    category,
                    action,
                    shared: toldOf(post, tradeEventId),
                  },
                })
            : undefined
        }
        onToken={token ? () => navigate('TokenDetail', token) : undefined}
      />
      {sheets}
      {perpSheet}
    </>
  )
}
