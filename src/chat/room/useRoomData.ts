import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useEffect, useState } from 'react'
import { type GroupDetail, type GroupMember, Im } from '../../api/im'
import { Social, type UserBrief } from '../../api/social'
import { useRp } from '../../redpacket/packets/useRp'
import type { ChatMessage } from '../store/records'
import { useChat } from '../store/useChat'
import { useLastNews } from '../store/useLastNews'

export type Person = { name?: string; avatar?: string; handle?: string }

type Named = Partial<Pick<GroupMember, 'card'> & Omit<UserBrief, 'userId'>>

const personOf = ({ card, displayName, handle, avatarUrl }: Named): Person => ({
  name: card || displayName || (handle ? `@${handle}` : undefined),
  avatar: avatarUrl || undefined,
  handle: handle || undefined,
})

/** What a failed request leaves out keeps its earlier value: the talk goes on without it. */
const ignore = () => {}

/**
 * What the room shows besides its messages. While it is in front, the store knows it as the active
 * conversation.
 */
export function useRoomData(convId: number, group: boolean, myId: number) {
  const [me, setMe] = useState<Person>({})
  const [followed, setFollowed] = useState<UserBrief[]>([])
  const [members, setMembers] = useState<ReadonlyMap<number, Person>>(new Map())
  const [detail, setDetail] = useState<GroupDetail>({})
  const news = useLastNews(convId)
  const changes = useChat(({ groupChanges }) => groupChanges[convId])
  const strangers = useChat(({ msgs }) =>
    members.size > 0 ? strangersIn(msgs[convId], members, myId) : '',
  )

  useEffect(() => {
    void useRp.getState().loadConfig()
    async function loadMe() {
      const { profile } = await Social.profile()
      if (!profile) return
      setMe(personOf(profile))
      if (!profile.handle) return
      const { list = [] } = await Social.relations(profile.handle, 'following', 100, 0)
      setFollowed(list)
    }
    loadMe().catch(ignore)
  }, [])

  const loadMembers = useCallback(() => {
    Im.members(convId)
      .then(({ members: list = [], former = [] }) => {
        const people = [...former, ...list]
        setMembers(new Map(people.map((each) => [Number(each.userId), personOf(each)])))
      })
      .catch(ignore)
  }, [convId])

  useFocusEffect(
    useCallback(() => {
      const { setActiveConv, initWs, loadHistory, loadGroupLives } = useChat.getState()
      setActiveConv(convId)
      void initWs()
      void loadHistory(convId)
      if (group) {
        void loadGroupLives(convId)
        loadMembers()
      }
      return () => leave(convId)
    }, [convId, group, loadMembers]),
  )

  useFocusEffect(
    useCallback(() => {
      Im.groupDetail(convId)
        .then((answer) => setDetail(answer.group ?? {}))
        .catch(ignore)
    }, [convId, news, changes]),
  )

  // Newcomers write before anybody has told their names.
  useEffect(() => {
    if (strangers) loadMembers()
  }, [strangers, loadMembers])

  return { me, followed, members, detail }
}

/** The ids of those who write here and have no name yet. */
function strangersIn(
  messages: readonly ChatMessage[] = [],
  members: ReadonlyMap<number, Person>,
  myId: number,
): string {
  const senders = new Set(messages.map(({ senderId }) => senderId))
  return [...senders].filter((id) => id && id !== myId && !members.has(id)).join()
}

function leave(convId: number) {
  const { activeConvId, setActiveConv } = useChat.getState()
  // A room that opened on top of this one is active by now.
  if (activeConvId === convId) setActiveConv(null)
}
