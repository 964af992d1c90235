import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useRef, useState } from 'react'
import { type GroupDetail, type GroupMember, Im } from '../../api/im'

/** A group and its members, asked for anew whenever the screen comes to the front. */
export function useGroup(convId: number) {
  const [detail, setDetail] = useState<GroupDetail>()
  const [members, setMembers] = useState<GroupMember[]>([])
  const [failed, setFailed] = useState(false)
  const lastLoad = useRef(0)

  const reload = useCallback(async () => {
    lastLoad.current += 1
    const mine = lastLoad.current
    try {
      const [about, list] = await Promise.all([Im.groupDetail(convId), Im.members(convId)])
      // A newer load shows what has changed since.
      if (mine !== lastLoad.current) return
      setDetail(about.group)
      setMembers(list.members ?? [])
      setFailed(!about.group)
    } catch {
      // What was loaded before stays.
      if (mine === lastLoad.current) setFailed(true)
    }
  }, [convId])

  useFocusEffect(useCallback(() => void reload(), [reload]))

  /** Shows new settings before the service has them. */
  function show(changes: Partial<GroupDetail>) {
    // A load under way does not know them.
    lastLoad.current += 1
    setDetail((now) => ({ ...now, ...changes }))
  }

  return { detail, show, members, failed, reload }
}
