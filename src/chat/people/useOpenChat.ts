import type { UserBrief } from '../../api/social'
import { useStack } from '../../navigation/useStack'
import { humanError } from '../../ui/humanError'
import { useBusy } from '../../ui/useBusy'
import { say } from '../actions/say'
import { useChat } from '../store/useChat'
import { personName } from './people'

/** Opens the direct chat with a person, one at a time; in place of this screen when `replaces`. */
export function useOpenChat(replaces = false) {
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
        return say('无法私聊', lastStartError ? humanError(lastStartError) : '请稍后重试')
      }
      const open = replaces ? navigation.replace : navigation.navigate
      open('ChatRoom', { convId, title: personName(person) })
    })
}
