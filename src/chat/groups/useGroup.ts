import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useRef, useState } from 'react'
import { ApiError } from '../../api/ApiError'
import { type GroupDetail, type GroupMember, Im } from '../../api/im'
import type { UserBrief } from '../../api/social'
import { useLastNews } from '../store/useLastNews'
import { useTryAgain } from '../store/useTryAgain'

const LOAD_FAILED = '加载失败,请检查网络后重试'

const NONE: never[] = []

type People = { members?: GroupMember[]; former?: UserBrief[] }

/**
 * A group and its members, asked for anew whenever the screen comes to the front, something changes
 * or the service is heard again after a failure. A direct chat has settings alone.
 */
export function useGroup(convId: number, isGroup = true) {
  const [detail, setDetail] = useState<GroupDetail>()
  const [{ members = NONE, former = NONE }, setPeople] = useState<People>({})
  /** A source text. */
  const [problem, setProblem] = useState('')
  const lastLoad = useRef(0)

  const reload = useCallback(async () => {
    lastLoad.current += 1
    const mine = lastLoad.current
    try {
      const [about, people] = await Promise.all([
        Im.groupDetail(convId),
        isGroup ? Im.members(convId) : {},
      ])
      // A newer load shows what has changed since.
      if (mine !== lastLoad.current) return
      setDetail(about.group)
      setPeople(people)
      setProblem(about.group ? '' : LOAD_FAILED)
    } catch (error) {
      // What was loaded before stays.
      if (mine !== lastLoad.current) return
      const isRefused = error instanceof ApiError && [403, 404].includes(error.status)
      setProblem(isRefused ? error.message : LOAD_FAILED)
    }
  }, [convId, isGroup])

  const news = useLastNews(convId)
  useFocusEffect(useCallback(() => void reload(), [reload, news]))
  useTryAgain(problem === LOAD_FAILED, reload)

  /** Shows new settings before the service has them. */
  function show(changes: Partial<GroupDetail>) {
    // A load under way does not know them.
    lastLoad.current += 1
    setDetail((now) => ({ ...now, ...changes }))
  }

  return { detail, show, members, former, problem, reload }
}
