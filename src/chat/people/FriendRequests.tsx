/*
 * Shows the received friend requests and sends the user's decisions. After a decision Requests
 * marks the loaded row instead of removing it, and Decision then offers a chat or says that the
 * request was rejected. The request count in the chat store works as a signal: a rise while the
 * screen is open loads the list again, and every decision, successful or not, asks for a new
 * count.
 */
import { useNavigation } from '@react-navigation/native'
import { useEffect, useRef } from 'react'
import { FlatList } from 'react-native'
import { NameCard } from '../../account/NameCard'
import { Im, type PersonRequest } from '../../api/im'
import { useT } from '../../i18n/i18n'
import { LoadState } from '../../ui/EmptyState'
import { PillButton } from '../../ui/PillButton'
import { Text } from '../../ui/Text'
import { S } from '../../ui/theme'
import { answerOf, useFreshLoad } from '../../ui/useLoad'
import { useChat } from '../store/useChat'
import { PeopleScreen } from './PeopleScreen'
import { PersonRow } from './PersonRow'
import { useBusyPeople } from './useBusyPeople'
import { useOpenChat } from './useOpenChat'

/** Received friend requests. */
export function FriendRequests() {
  return (
    <PeopleScreen title="新的朋友">
      <Requests />
    </PeopleScreen>
  )
}

/** An answered request stays visible until the next load. */
type Request = PersonRequest & { decision?: 'accept' | 'reject' }

/**
 * A response without requests counts as an empty list.
 */
const askRequests = async (): Promise<Request[]> => (await Im.friendRequests()).requests ?? []

function Requests() {
  const t = useT()
  const { navigate } = useNavigation()
  const { load, retry, change } = useFreshLoad('', askRequests, 'friend requests')
  const requests = answerOf(load) ?? []
  const { busyIds, run } = useBusyPeople()
  const openChat = useOpenChat()

  const count = useChat((chat) => chat.friendReqCount)
  // Starts at the present count, so mounting doesn't load a second time. It is a ref because
  // changing it needs no redraw.
  const lastCount = useRef(count)
  useEffect(() => {
    // A higher count means a new request; answering one lowers it.
    if (count > lastCount.current) void retry()
    // Falls are recorded too. After going from 3 to 2, a rise back to 3 is again seen as a new
    // request and loads the list.
    lastCount.current = count
  }, [count, retry])

  async function decide({ userId }: Request, decision: 'accept' | 'reject') {
    const { loadConversations, loadFriendReqCount } = useChat.getState()
    const send = async () => {
      await Im.decideFriend(userId, decision)
      // Comes after the request to the server, so if that throws, the row keeps its buttons.
      // Working on the current answer keeps marks that other decisions have set in the meantime.
      change((current) =>
        current.map((each) => (each.userId === userId ? { ...each, decision } : each)),
      )
      // Not awaited, so the person's busy state doesn't last until the conversations have loaded.
      if (decision === 'accept') void loadConversations()
    }
    const failure = decision === 'accept' ? '没能通过这条申请' : '没能拒绝这条申请'
    // After a failure the rows may no longer match the server, so they are loaded again.
    if (!(await run(userId, send, failure))) void retry()
    void loadFriendReqCount()
  }

  return (
    <FlatList
      data={requests}
      extraData={busyIds}
      keyExtractor={({ userId }) => String(userId)}
      ListHeaderComponent={NameCard}
      ListEmptyComponent={
        <LoadState icon="user-plus" load={load} empty={t('暂无好友请求')} onRetry={retry} />
      }
      renderItem={({ item }) => (
        <PersonRow
          person={item}
          note={item.note}
          onPress={item.handle ? () => navigate('Profile', { handle: item.handle }) : undefined}
        >
          <Decision
            decision={item.decision}
            isBusy={busyIds.has(item.userId)}
            onDecide={(decision) => void decide(item, decision)}
            onChat={() => void openChat(item)}
          />
        </PersonRow>
      )}
    />
  )
}

type DecisionProps = {
  decision: Request['decision']
  isBusy: boolean
  onDecide: (decision: 'accept' | 'reject') => void
  onChat: () => void
}

/**
 * While a decision is being sent, the reject button is gone and the accept button shows as busy,
 * whichever of the two was tapped.
 */
function Decision({ decision, isBusy, onDecide, onChat }: DecisionProps) {
  const t = useT()
  if (decision === 'reject') {
    return <Text style={S.hint}>{t('已拒绝')}</Text>
  }
  if (decision === 'accept') return <PillButton label={t('发消息')} onPress={onChat} />
  return (
    <>
      {!isBusy && <PillButton quiet label={t('拒绝')} onPress={() => onDecide('reject')} />}
      <PillButton label={t('同意')} busy={isBusy} onPress={() => onDecide('accept')} />
    </>
  )
}
