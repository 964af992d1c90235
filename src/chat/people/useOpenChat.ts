import type { UserBrief } from '../../api/social'
import { useT } from '../../i18n/i18n'
import { useStack } from '../../navigation/useStack'
import { Alert } from '../../platform/alert'
import { humanError } from '../../ui/humanError'
import { useBusy } from '../../ui/useBusy'
import { personName } from '../groups/personName'
import { useChat } from '../store/useChat'

/** Opens the direct chat with a person, one at a time. */
export function useOpenChat() {
  const t = useT()
  const navigation = useStack()
  const { run } = useBusy()

  return (person: UserBrief) =>
    run(async () => {
      const { userId, handle } = person
      const convId = await useChat.getState().startChat({ userId, handle: handle || undefined })
      // The user has gone elsewhere meanwhile.
      if (!navigation.isFocused()) return
      if (convId) return navigation.navigate('ChatRoom', { convId, title: personName(person) })
      const { lastStartError } = useChat.getState()
      Alert.alert(t('无法私聊'), lastStartError ? humanError(lastStartError) : t('请稍后重试'))
    })
}
