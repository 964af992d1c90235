import type { UserBrief } from '../../api/social'
import { useStack } from '../../navigation/useStack'
import { showMessage } from '../../ui/dialogs'
import { humanError } from '../../ui/humanError'
import { useBusy } from '../../ui/useBusy'
import { useChat } from '../store/useChat'
import { personName } from './people'

type Options = {
  /** Replaces this screen by the chat. */
  replaces?: boolean
  /** Shown instead of the error message. */
  failure?: readonly [title: string, about: string]
}

/** Opens the direct chat with a person. */
export function useOpenChat({ replaces, failure }: Options = {}) {
  const navigation = useStack()
  const { run } = useBusy()

  return (person: Partial<UserBrief>) =>
    run(async () => {
      const { userId, handle } = person
      const convId = await useChat.getState().startChat({ userId, handle: handle || undefined })
      // The user may have left the screen.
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
