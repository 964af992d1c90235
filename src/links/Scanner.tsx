/*
 * Takes one QR code, from the live camera or an album picture, and passes it to exactly one of the
 * caller's callbacks. Both sources meet in handle, which picks the callback by the form of the
 * text and then closes the scanner. Payment URIs are reduced to their recipient only on the way to
 * onResult.
 */
import { requestMediaLibraryPermissionsAsync } from 'expo-image-picker'
import { useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useT } from '../i18n/i18n'
import { decodeQr } from '../platform/decodeQr'
import { pickMedia } from '../platform/pickers'
import { showMessage } from '../ui/dialogs'
import { HeaderAction, WalletHeader } from '../ui/headers'
import { color } from '../ui/theme'
import { isDeviceCode } from './deviceCode'
import { QrCamera } from './QrCamera'
import { parseScanned } from './scanRouting'

export type ScannerProps = {
  onClose: () => void
  onResult: (text: string) => void
  onWalletConnect?: (uri: string) => void
  /**
   * Called with the code that another device of the user shows to receive keys. Only for codes read by
   * the camera: a picture could come from somebody else.
   */
  onDeviceCode?: (text: string) => void
  /** Returns true if it handled the text. */
  onRaw?: (text: string) => boolean
  title?: string
  allowAlbum?: boolean
}

export function Scanner(props: ScannerProps) {
  const t = useT()
  const insets = useSafeAreaInsets()
  // A ref changes at once, without waiting for a render, so further camera frames with the same
  // code are dropped. It is never reset: another scan needs a new mount.
  const handled = useRef(false)

  const handle = (scanned: string, inPicture = false) => {
    if (handled.current) return
    handled.current = true
    const text = scanned.trim()
    // The order matters: onResult takes whatever is left. A device code from a picture skips its
    // own callback and continues to onRaw like ordinary text.
    if (props.onWalletConnect && /^wc:/i.test(text)) props.onWalletConnect(text)
    else if (props.onDeviceCode && !inPicture && isDeviceCode(text)) props.onDeviceCode(text)
    else if (!props.onRaw?.(text)) props.onResult(parseScanned(text))
    props.onClose()
  }

  const pickPicture = async () => {
    const { granted } = await requestMediaLibraryPermissionsAsync()
    if (!granted) return void showMessage(t('需要相册权限'), t('请在系统设置里开启相册访问'))
    const picked = await pickMedia({ mediaTypes: ['images'], quality: 1 }).catch(() => null)
    // Cancelling ends silently. A failed picker yields null, which is not a cancellation, so it
    // goes on to the message below.
    if (picked?.canceled) return
    // An unreadable picture has no code either.
    const text = await decodeQr(picked?.assets[0]?.uri ?? '').catch(() => null)
    if (text) handle(text, true)
    else void showMessage(t('未识别'), t('图片中未发现二维码'))
  }

  return (
    <View style={[styles.screen, { paddingTop: insets.top }]}>
      <View style={{ backgroundColor: color.bg }}>
        <WalletHeader
          title={t(props.title ?? '扫描收款地址')}
          onBack={props.onClose}
          backText={t('关闭')}
          right={
            props.allowAlbum && (
              <HeaderAction label={t('相册')} onPress={() => void pickPicture()} />
            )
          }
        />
      </View>
      <QrCamera onCode={(text) => handle(text)} />
    </View>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: '#000' },
})
