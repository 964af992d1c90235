import type { UserBrief } from '../../api/social'
import { useStack } from '../../navigation/useStack'
import { showMessage } from '../../ui/dialogs'
import { humanError } from '../../ui/humanError'
import { useBusy } from '../../ui/useBusy'
import { useChat } from '../store/useChat'
import { personName } from './people'

type Way = {
  /** The chat takes the place of this screen. */
  replaces?: boolean
  /** What to say in place of the service's reason. */
  failure?: readonly [title: string, about: string]
}

/** Opens the direct chat with a person, one at a time. */
export function useOpenChat({ replaces, failure }: Way = {}) {
  const navigation = useStack()
  const { run } = useBusy()

  return (person: Partial<UserBrief>) =>
    run(async () => {
      const { userId, handle } = person
      const convId = await useChat.getState().startChat({ userId, handle: handle || undefined })
      // The user has gone elsewhere meanwhile.
      if (!navigation.isFocused()) return
      const { lastStartError } = useChat.getState()
      if (!convId) {
        const reason = lastStartError ? humanError(lastStartError) : '请稍后重试'
        return void showMessage(...(failure ?? (['无法私聊', reason] as const)))
      }
      const open = replaces ? navigation.replace : navigation.navigate
      open('ChatRoom', { convId, title: personName(person) })
    })
}
