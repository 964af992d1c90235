import { useState } from 'react'
import { isGone } from '../../api/ApiError'
import { type GroupDetail, type GroupMember, Im } from '../../api/im'
import type { UserBrief } from '../../api/social'
import { answerOf, useFreshLoad } from '../../ui/useLoad'
import { useChat } from '../store/useChat'
import { useReloadOnChange } from '../store/useReloadOnChange'
import { useRetry } from '../store/useRetry'

const LOAD_FAILED = '加载失败,请检查网络后重试'

const NONE: never[] = []

type Group = { detail: GroupDetail; members?: GroupMember[]; former?: UserBrief[] }

/**
 * Loads a group and its members. Reloads whenever the screen gets the focus, the group changes or the
 * connection returns after a failure. A direct chat has only settings.
 */
export function useGroup(convId: number, isGroup = true) {
  const [isMissing, setIsMissing] = useState(false)

  async function fetchGroup(): Promise<Group> {
    try {
      const [{ group }, people] = await Promise.all([
        Im.groupDetail(convId),
        isGroup ? Im.members(convId) : {},
      ])
      if (!group) throw new Error('Could not load the group: the response has none')
      setIsMissing(false)
      return { ...people, detail: group }
    } catch (error) {
      setIsMissing(!isGone(error))
      throw error
    }
  }

  const key = `${convId} ${isGroup}`
  const { load, retry: reload, change } = useFreshLoad(key, fetchGroup, 'group')
  useRetry(isMissing, reload)
  // The socket reports new members and changed settings.
  const lastEvent = useChat(
    ({ msgs }) => msgs[convId]?.findLast(({ type }) => type === 'system')?.seq,
  )
  useReloadOnChange(lastEvent, reload)

  const { detail, members = NONE, former = NONE } = answerOf(load) ?? {}
  return {
    detail,
    members,
    former,
    /** A source text. */
    problem: load.status !== 'failed' ? '' : isGone(load.error) ? load.error.message : LOAD_FAILED,
    reload,
    /** Updates the settings on screen only. */
    show: (changes: Partial<GroupDetail>) =>
      change((current) => ({ ...current, detail: { ...current.detail, ...changes } })),
  }
}
