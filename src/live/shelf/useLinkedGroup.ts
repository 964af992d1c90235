import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useState } from 'react'
import { type LinkedGroup, Live } from '../../api/live'
import { useLive } from '../useLive'

/** The group that the held room is linked to, as the service describes it to me. */
export function useLinkedGroup(): LinkedGroup | null {
  const code = useLive(({ room }) => room?.code)
  const groupId = useLive(({ room }) => room?.groupId)
  const [group, setGroup] = useState<LinkedGroup | null>(null)

  // Whoever comes back from the group may have joined or left it.
  useFocusEffect(
    useCallback(() => {
      if (!code || !groupId) return
      let isWanted = true
      Live.linkedGroup(code)
        .then((answer) => {
          if (isWanted) setGroup(answer.group ?? null)
        })
        .catch(() => {}) // What was known stays.
      return () => {
        isWanted = false
      }
    }, [code, groupId]),
  )

  return group && group.convId === groupId ? group : null
}
