/*
 * Starts a single chat from a scanned code. Raw text goes to routeSocialScan with the navigation,
 * and a result goes to startChat, which extracts a handle, asks the store for the conversation and
 * opens it.
 */
import { useNavigation } from '@react-navigation/native'
import { useT } from '../../i18n/i18n'
import { ScannerModal } from '../../links/ScannerModal'
import { routeSocialScan } from '../../links/scanRouting'
import { Alert } from '../../platform/alert'
import { useChat } from '../store/useChat'
import { scannedHandle } from './scannedHandle'

/** Reads the code of a person or a group, and opens the chat with them. */
export function ChatScanner({ visible, onClose }: { visible: boolean; onClose: () => void }) {
  const t = useT()
  const navigation = useNavigation()

  async function startChat(text: string) {
    const handle = scannedHandle(text)
    // Stops before the store is asked, as there is nobody to look up.
    if (!handle) return Alert.alert(t('无法识别'), t('未识别到用户或群二维码'))
    const convId = await useChat.getState().startChat({ handle })
    // The user has gone elsewhere meanwhile.
    if (!navigation.isFocused()) return
    // Follows the focus check, so that a failure does not raise an alert over another screen.
    if (convId === null) return Alert.alert(t('无法发起会话'), t('请检查用户名'))
    navigation.navigate('ChatRoom', { convId, title: `@${handle}`, type: 'single' })
  }

  return (
    <ScannerModal
      visible={visible}
      title="扫一扫"
      allowAlbum
      onClose={onClose}
      onRaw={(text) => routeSocialScan(text, navigation)}
      onResult={startChat}
    />
  )
}
