/*
 * Lets the user pick chats for content received from another app and sends it to them.
 * `ShareToChat` watches the route's intent and remounts `Share` when it changes. `Share` refreshes
 * the chat store on focus, keeps the chosen keys and hands the content to `sendShared`. The
 * failures it gets back decide what follows: a single chat is opened, while several chats end in a
 * toast or a list of names and a return to the tabs.
 */
import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useState } from 'react'
import { View } from 'react-native'
import { fmtT, useT } from '../../../i18n/i18n'
import { useParams } from '../../../navigation/useParams'
import { useStack } from '../../../navigation/useStack'
import type { ShareIntent } from '../../../platform/shareIntent.types'
import { showMessage } from '../../../ui/dialogs'
import { LoadState } from '../../../ui/EmptyState'
import { overList } from '../../../ui/SearchField'
import { toast } from '../../../ui/toast'
import { useBusy } from '../../../ui/useBusy'
import { GradientButton } from '../../../ui/walletKit'
import { explainRefusal } from '../../compose/explainRefusal'
import { useChat } from '../../store/useChat'
import { PeopleScreen } from '../PeopleScreen'
import { PickList } from '../PickList'
import { toggled } from '../people'
import { chatChoice, chatName } from './chatName'
import { SharePreview } from './SharePreview'
import { sendShared } from './sendShared'
import { sharedText } from './sharedContent'

/** Sends content from another app to the user's chats. */
export function ShareToChat() {
  const intent = useParams('ShareToChat')?.shareIntent
  // The number serves as the key of `Share`. The first intent has 0; another intent object makes
  // it 1, so React mounts a new `Share` with nothing chosen.
  const [share, setShare] = useState({ intent, number: 0 })
  // New content resets the selection.
  if (share.intent !== intent) setShare({ intent, number: share.number + 1 })
  return (
    <PeopleScreen title="分享到">
      <Share key={share.number} intent={intent ?? {}} />
    </PeopleScreen>
  )
}

function Share({ intent }: { intent: Partial<ShareIntent> }) {
  const t = useT()
  const navigation = useStack()
  const conversations = useChat((chat) => chat.conversations)
  const listFailed = useChat((chat) => chat.listFailed)
  // Separates "still loading" from "no chats": until the first load settles, an empty list is
  // shown as loading.
  const [isLoaded, setIsLoaded] = useState(false)
  // Keys of the picker, which are conversation ids as strings (see `chatChoice`). They become
  // numbers again for sending.
  const [chosen, setChosen] = useState<string[]>([])
  const { busy, run } = useBusy()

  // The other app may have started this one, so the chats may not be loaded yet.
  useFocusEffect(
    useCallback(() => {
      // Read from the store without subscribing, so the callback needs no dependencies and the
      // effect runs once per focus.
      const { hydrate, initWs, loadConversations } = useChat.getState()
      void hydrate()
      void initWs()
      void loadConversations().then(() => setIsLoaded(true))
    }, []),
  )

  // Uses the same text rule as `sendShared`, so a text of spaces without files keeps the button
  // disabled.
  const isEmpty = !sharedText(intent) && !intent.files?.length

  const send = () =>
    run(async () => {
      const failures = await sendShared(intent, chosen.map(Number))
      const chat = conversations.find(({ convId }) => String(convId) === chosen[0])
      // A plain failure needs no explanation here, so the first other outcome is looked for.
      const refusal = failures.find(({ sent }) => sent !== 'failed')
      // The user may have left the screen.
      const isFocused = navigation.isFocused()
      // With one chat, its room shows the result, so it is opened even after a failure. The focus
      // was read before, because replacing the screen changes it.
      if (chat && chosen.length === 1) {
        const { convId, type, peer } = chat
        if (isFocused) navigation.replace('ChatRoom', { convId, type, title: t(chatName(chat)) })
        return refusal && explainRefusal({ convId, peer }, refusal.sent)
      }
      if (failures.length > 0) {
        // Goes through the conversations rather than the failures: a chat in which both the text
        // and a file failed has two failures but is named once.
        const names = conversations
          .filter(({ convId }) => failures.some((each) => each.convId === convId))
          .map((each) => t(chatName(each)))
        const reason = fmtT(t('还没有送达:{names}'), { names: names.join(', ') })
        void showMessage(t('分享未完成'), reason)
      } else toast(t('已分享到所选会话'))
      // A user who has already moved on is not pulled back to the tabs.
      if (isFocused) navigation.popTo('Tabs')
    })

  return (
    <>
      <SharePreview intent={intent} />
      <PickList
        choices={conversations.map((each) => ({
          ...chatChoice(each),
          about: each.type === 'group' ? t('群聊') : undefined,
        }))}
        chosen={chosen}
        onToggle={(key) => setChosen((current) => toggled(current, key))}
        placeholder={t('搜索聊天')}
        searchStyle={overList}
        style={{ paddingHorizontal: 16 }}
        renderEmpty={(isSearch) => (
          <LoadState
            icon="comment"
            load={{ status: !isLoaded ? 'loading' : listFailed ? 'failed' : 'ready' }}
            empty={t(isSearch ? '没有匹配的聊天' : '还没有聊天')}
            onRetry={() => void useChat.getState().loadConversations()}
          />
        )}
      />
      <View style={{ padding: 16 }}>
        <GradientButton
          label={chosen.length ? `${t('发送')} · ${chosen.length}` : t('发送')}
          disabled={chosen.length === 0 || isEmpty}
          loading={busy}
          onPress={send}
        />
      </View>
    </>
  )
}
