import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useEffect, useMemo, useRef } from 'react'
import type { GroupDetail, GroupMember } from '../../api/im'
import { Social, type UserBrief } from '../../api/social'
import { useRp } from '../../redpacket/packets/useRp'
import { answerOf, useLoad } from '../../ui/useLoad'
import { useGroup } from '../groups/useGroup'
import type { ChatMessage } from '../store/records'
import { useChat } from '../store/useChat'
import { useReloadOnChange } from '../store/useReloadOnChange'
import { useRetry } from '../store/useRetry'

export type Person = { name?: string; avatar?: string; handle?: string }

type Named = Partial<Pick<GroupMember, 'card'> & Omit<UserBrief, 'userId'>>

const personOf = ({ card, displayName, handle, avatarUrl }: Named): Person => ({
  name: card || displayName || (handle ? `@${handle}` : undefined),
  avatar: avatarUrl || undefined,
  handle: handle || undefined,
})

const UNKNOWN: GroupDetail = {}

/**
 * Loads members, group details and the user's own profile. While the room is on top, it is the active
 * conversation of the store.
 */
export function useRoomData(convId: number, group: boolean, myId: number) {
  const { reload, ...latest } = useGroup(convId, group)
  // Keeps the names on screen after the user was removed from the group.
  const lastLoaded = useRef(latest)
  if (latest.detail) lastLoaded.current = latest
  const { detail = UNKNOWN, members, former } = lastLoaded.current
  const people = useMemo(
    () => new Map([...former, ...members].map((each) => [Number(each.userId), personOf(each)])),
    [former, members],
  )
  const ownProfile = useLoad('', Social.profile, 'own profile')
  useRetry(ownProfile.load.status === 'failed', ownProfile.retry)
  const profile = answerOf(ownProfile.load)?.profile
  const me = useMemo(() => personOf(profile ?? {}), [profile])

  useEffect(() => void useRp.getState().loadConfig(), [])

  useFocusEffect(
    useCallback(() => {
      const { setActiveConv, initWs, loadHistory, loadGroupLives } = useChat.getState()
      setActiveConv(convId)
      void initWs()
      void loadHistory(convId)
      if (group) void loadGroupLives(convId)
      return () => leave(convId)
    }, [convId, group]),
  )

  // Reloads after a change of the group, or for senders without a known name.
  const version = useChat(({ msgs, groupChanges }) => {
    const unknownIds = people.size > 0 ? findUnknownSenders(msgs[convId], people, myId) : ''
    return `${groupChanges[convId] ?? 0} ${unknownIds}`
  })
  useReloadOnChange(version, reload)

  return { me, people, detail }
}

/** Returns the ids of senders without a known name. */
function findUnknownSenders(
  messages: readonly ChatMessage[] = [],
  people: ReadonlyMap<number, Person>,
  myId: number,
): string {
  const senders = new Set(messages.map(({ senderId }) => senderId))
  return [...senders].filter((id) => id && id !== myId && !people.has(id)).join()
}

function leave(convId: number) {
  const { activeConvId, setActiveConv } = useChat.getState()
  // Another room may already be active.
  if (activeConvId === convId) setActiveConv(null)
}
