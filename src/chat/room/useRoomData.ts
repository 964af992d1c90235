import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useEffect, useState } from 'react'
import { type GroupDetail, type GroupMember, Im } from '../../api/im'
import { Social, type UserBrief } from '../../api/social'
import { useRp } from '../../redpacket/packets/useRp'
import { useChat } from '../store/useChat'

export type Person = { name?: string; avatar?: string; handle?: string }

const personOf = ({ card, displayName, handle, avatarUrl }: Partial<GroupMember>): Person => ({
  name: card || displayName || (handle ? `@${handle}` : undefined),
  avatar: avatarUrl || undefined,
  handle: handle || undefined,
})

/** What a failed request leaves out keeps its earlier value: the talk goes on without it. */
const ignore = () => {}

/**
 * What the room shows besides its messages. While it is in front, the store knows it as the active
 * conversation; when it is left, what was seen may burn.
 */
export function useRoomData(convId: number, group: boolean) {
  const [me, setMe] = useState<Person>({})
  const [followed, setFollowed] = useState<UserBrief[]>([])
  const [members, setMembers] = useState<ReadonlyMap<number, Person>>(new Map())
  const [detail, setDetail] = useState<GroupDetail>({})
  const [loaded, setLoaded] = useState(false)

  useEffect(() => {
    void useRp.getState().loadConfig()
    async function loadMe() {
      const { profile } = await Social.profile()
      if (!profile) return
      setMe(
        personOf({
          ...profile,
          displayName: profile.displayName ?? undefined,
          avatarUrl: profile.avatarUrl ?? undefined,
        }),
      )
      if (!profile.handle) return
      const { list = [] } = await Social.relations(profile.handle, 'following', 100, 0)
      setFollowed(list)
    }
    loadMe().catch(ignore)
  }, [])

  useFocusEffect(
    useCallback(() => {
      const { setActiveConv, initWs, loadHistory, markRead, loadGroupLives } = useChat.getState()
      setActiveConv(convId)
      void initWs()
      void loadHistory(convId).then(() => {
        setLoaded(true)
        void markRead(convId)
      })
      if (group) {
        void loadGroupLives(convId)
        Im.members(convId)
          .then(({ members: list = [] }) =>
            setMembers(new Map(list.map((member) => [Number(member.userId), personOf(member)]))),
          )
          .catch(ignore)
      }
      Im.groupDetail(convId)
        .then((answer) => setDetail(answer.group ?? {}))
        .catch(ignore)
      return () => leave(convId, group)
    }, [convId, group]),
  )

  return { me, followed, members, detail, loaded }
}

function leave(convId: number, group: boolean) {
  const { activeConvId, setActiveConv, msgs } = useChat.getState()
  // A room that opened on top of this one is active by now.
  if (activeConvId === convId) setActiveConv(null)
  if (group) return
  const seen = msgs[convId]?.findLast(({ seq }) => seq)?.seq
  // The service knows whether messages of this conversation burn.
  if (seen) Im.burn(convId, seen).catch(ignore)
}
