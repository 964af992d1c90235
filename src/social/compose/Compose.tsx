/*
 * Lets the user write a post or a repost and keeps it as a draft until it is published. Compose
 * works out which draft belongs to the user and the kind of post, loads it, and then mounts Editor
 * with it. Editor holds the fields in state, mirrors them in a ref and stores them after each
 * change. Sending goes through `publish`; on success the draft is emptied before the screen is
 * left, and on failure the text stays with an error below it.
 */
import { useNavigation } from '@react-navigation/native'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { NameCard } from '../../account/NameCard'
import { requireLogin } from '../../account/requireLogin'
import { useSession } from '../../account/session'
import { useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { ErrorText } from '../../ui/ErrorText'
import { HeaderAction, Screen } from '../../ui/headers'
import { humanError } from '../../ui/humanError'
import { besideKeyboard, TextInput } from '../../ui/TextInput'
import { color, S } from '../../ui/theme'
import { toast } from '../../ui/toast'
import { useBusy } from '../../ui/useBusy'
import { useLoad } from '../../ui/useLoad'
import { chooseSegment } from '../feed/useSegment'
import { QuoteCard } from '../kit/QuoteCard'
import { useFeed } from '../kit/useFeed'
import { withIdempotencyKey } from '../kit/withIdempotencyKey'
import { PacketAttachment, TradeAttachment } from './Attachments'
import type { ComposeParams } from './composeParams'
import { type Draft, isEmpty, NO_DRAFT, readDraft, storeDraft } from './drafts'
import { publish } from './publish'

/** The screen for writing a post or a repost. */
export function Compose() {
  const params = useParams('Compose') ?? {}
  // 0 stands for a guest, and drafts use the same number for text written before signing in.
  const userId = useSession(({ user }) => user?.id ?? 0)
  const { repost, prefill } = params
  const trade = prefill ? `trade ${prefill.tradeEventId}` : 'new'
  // Examples are 'post 12' for a repost, 'trade 34' for a post about a given trade, and 'new'
  // otherwise. Each has its own draft.
  const draftKey = repost ? `${repost.kind} ${repost.id}` : trade
  // The user is part of the key, so signing in reads the draft again and can take over the
  // guest's.
  const { load } = useLoad(`${userId} ${draftKey}`, () => readDraft(userId, draftKey))

  useEffect(() => {
    if (!userId) requireLogin()
  }, [userId])

  // Editor copies the draft into its state just once, on mounting, so it can't be shown before the
  // draft is there.
  if (load.status !== 'ready') return <View style={S.screen} />
  const keep = (draft: Draft) => storeDraft(userId, draftKey, draft)
  // The key remounts the editor when the user changes. Otherwise the fields would keep the
  // previous user's content and store it for the new one.
  return <Editor key={userId} about={draftKey} draft={load.answer} keep={keep} {...params} />
}

type EditorProps = ComposeParams & {
  /** Texts for each kind of post. */
  about: string
  draft: Draft
  keep: (draft: Draft) => Promise<void>
}

function Editor({ about, draft, keep, repost, prefill }: EditorProps) {
  const t = useT()
  const { goBack, navigate } = useNavigation()
  const [text, setText] = useState(draft.text)
  // A trade passed by the caller takes precedence over the stored one.
  const [trade, setTrade] = useState(prefill ?? draft.trade)
  const [packet, setPacket] = useState(draft.packet)
  const [error, setError] = useState('')
  const { busy, run } = useBusy()
  const latest = useRef(draft)

  // An effect event, so that a new `keep` function in each render doesn't trigger another write.
  const storeLatest = useEffectEvent(() => void keep(latest.current))
  useEffect(() => {
    latest.current = { text, trade, packet }
    storeLatest()
  }, [text, trade, packet])

  // Tells the user that the draft was saved.
  const showSaved = useEffectEvent(() => {
    if (!isEmpty(latest.current)) toast(t('草稿已保存'))
  })
  // The empty list makes this cleanup run on unmounting, not after each change. A draft with
  // nothing but a trade counts as empty and gives no message.
  useEffect(() => () => showSaved(), [])

  async function send() {
    if (!requireLogin()) return
    setError('')
    try {
      const post = { text, trade, redpacketId: packet?.id }
      // An unchanged retry passes the same arguments again, while an edit changes the serialised
      // post.
      await withIdempotencyKey(about, JSON.stringify(post), (clientId) =>
        publish(post, repost, clientId),
      )
      // Must come before leaving the screen: the unmount cleanup reads this ref and would
      // otherwise report a saved draft for a post that is already published.
      latest.current = NO_DRAFT
      await keep(NO_DRAFT)
      toast(t('已发布'))
      const { reload, reposted } = useFeed.getState()
      if (repost) {
        if (repost.kind === 'post') reposted(repost.id)
        return goBack()
      }
      // Opens the feed that contains the new post.
      void reload('discover')
      void reload('following')
      chooseSegment('feed')
      navigate('Tabs', { screen: 'market' })
    } catch (failure) {
      setError(humanError(failure))
    }
  }

  // A new post needs text, even with a trade or packet attached, while a repost may go without.
  // The field is locked while sending, so what is typed can't differ from what is sent.
  return (
    <Screen
      title={t(repost ? '转发' : '发布动态')}
      right={
        <HeaderAction
          label={t('发布')}
          busy={busy}
          disabled={!repost && !text.trim()}
          onPress={() => void run(send)}
        />
      }
    >
      <ScrollView {...besideKeyboard} contentContainerStyle={styles.body}>
        <TextInput
          autoFocus
          multiline
          editable={!busy}
          maxLength={2000}
          value={text}
          onChangeText={setText}
          placeholder={t(repost ? '说点什么…(可选)' : '分享你的想法 / 交易观点…')}
          aria-label={t(repost ? '说点什么…(可选)' : '分享你的想法 / 交易观点…')}
          style={styles.field}
        />
        <ErrorText text={error} />
        {repost ? (
          <QuoteCard quote={repost.preview} />
        ) : (
          <>
            <TradeAttachment trade={trade} onChange={setTrade} />
            <PacketAttachment packet={packet} onChange={setPacket} />
          </>
        )}
        <NameCard style={{ margin: 0 }} />
      </ScrollView>
    </Screen>
  )
}

const styles = StyleSheet.create({
  body: { padding: 16, gap: 16 },
  field: {
    minHeight: 140,
    padding: 14,
    borderRadius: 12,
    backgroundColor: color.surface,
    color: color.text,
    fontSize: 16,
    lineHeight: 24,
    textAlignVertical: 'top',
  },
})
