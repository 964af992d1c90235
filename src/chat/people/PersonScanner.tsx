/*
 * Shows the scanner and sorts what it reads: `onResult` passes a recognized handle to the caller,
 * and reports any other text in a message.
 */
import { useNavigation } from '@react-navigation/native'
import { ScannerModal } from '../../links/ScannerModal'
import { routeSocialScan } from '../../links/scanRouting'
import { showMessage } from '../../ui/dialogs'
import { scannedHandle } from '../list/scannedHandle'

type Props = { visible: boolean; onClose: () => void; onHandle: (handle: string) => void }

/** Scans the QR code of a person or group. */
export function PersonScanner({ visible, onClose, onHandle }: Props) {
  const navigation = useNavigation()
  return (
    <ScannerModal
      visible={visible}
      title="扫一扫"
      allowAlbum
      onClose={onClose}
      onRaw={(text) => routeSocialScan(text, navigation)}
      onResult={(text) => {
        // An empty handle counts as unrecognized too, so `onHandle` gets a non-empty text.
        const handle = scannedHandle(text)
        if (handle) onHandle(handle)
        else void showMessage('无法识别', '未识别到用户或群二维码')
      }}
    />
  )
}
