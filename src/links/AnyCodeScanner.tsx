import { useNavigation } from '@react-navigation/native'
import { loadChainCodecs } from '../chains/chainCodecs'
import { useT } from '../i18n/i18n'
import { showMessage } from '../ui/dialogs'
import { byCamera } from './deviceCode'
import { ScannerModal } from './ScannerModal'
import { routeSocialScan } from './scanRouting'

type Props = { visible: boolean; onClose: () => void }

/** Scans every kind of QR code that the app supports, and opens its screen. */
export function AnyCodeScanner({ visible, onClose }: Props) {
  const t = useT()
  const navigation = useNavigation()
  return (
    <ScannerModal
      visible={visible}
      title="扫一扫"
      allowAlbum
      onClose={onClose}
      onWalletConnect={(uri) => navigation.navigate('WalletConnect', { uri })}
      onDeviceCode={(scanned) => {
        byCamera.code = scanned
        navigation.navigate('DeviceLink')
      }}
      onRaw={(text) => routeSocialScan(text, navigation)}
      onResult={async (text) => {
        const rules = await loadChainCodecs().catch(() => null)
        // If the rules did not load, the send screen validates the address.
        if (!rules || rules.isRecipient(text)) navigation.navigate('Send', { to: text })
        else void showMessage(t('无法识别'), t('未识别到地址、好友、群、红包或直播间二维码'))
      }}
    />
  )
}
