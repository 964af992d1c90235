import { useEffect, useState } from 'react'
import { Im } from '../../../api/im'
import { useChat } from '../../store/useChat'
import { followedPeople } from '../followedPeople'
import { peopleToPick } from './peopleToPick'

/** Whom a new group can begin with; null while they are looked for. */
export function usePeople() {
  const [people, setPeople] = useState<ReturnType<typeof peopleToPick> | null>(null)

  useEffect(() => {
    let isWanted = true
    const { conversations } = useChat.getState()
    // One that fails is left out.
    const friends = Im.friends().then(
      (answer) => answer.friends ?? [],
      () => [],
    )
    void Promise.all([friends, followedPeople().catch(() => [])]).then((found) => {
      if (isWanted) setPeople(peopleToPick(conversations, ...found))
    })
    return () => {
      isWanted = false
    }
  }, [])

  return people
}
