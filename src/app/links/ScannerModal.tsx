/*
 * Shows a full-screen QR scanner that takes its text from the live camera or from a picture in the
 * album. Both sources end in handle, which accepts one text per showing, passes it to one of the
 * parent's callbacks and then closes. The camera permission decides what fills the screen: nothing
 * while it is being read, the camera once granted, or a request with a button otherwise.
 */
import { CameraView, useCameraPermissions } from 'expo-camera'
import { launchImageLibraryAsync, requestMediaLibraryPermissionsAsync } from 'expo-image-picker'
import { useEffect, useRef } from 'react'
import { Modal, Pressable, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { decodeQr } from '../../platform/decodeQr'
import { openAppSettings } from '../../platform/links'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'
import { parseScanned } from './scanRouting'

type Props = {
  visible: boolean
  onClose: () => void
  onResult: (text: string) => void
  /**
   * Without this callback, a wc: text takes the same way as any other text.
   */
  onWalletConnect?: (uri: string) => void
  /** Answers true when it handled the text. */
  onRaw?: (text: string) => boolean
  title?: string
  allowAlbum?: boolean
}

export function ScannerModal({ visible, ...props }: Props) {
  return (
    <Modal visible={visible} animationType="slide" onRequestClose={props.onClose}>
      {/* Each showing is a scan of its own: the first code wins until the next. */}
      {visible && <Scanner {...props} />}
    </Modal>
  )
}

function Scanner(props: Omit<Props, 'visible'>) {
  const t = useT()
  const insets = useSafeAreaInsets()
  const [permission, askPermission] = useCameraPermissions()
  // A ref rather than state, because the camera can report the same code several times before a
  // render would show a new state.
  const handled = useRef(false)
  // A null permission is still being read and counts as decided here, so no prompt appears too
  // early.
  const undecided = permission !== null && !permission.granted && permission.canAskAgain

  // Asks once without a tap. If the user refuses but may be asked again, undecided stays true and
  // the button below repeats the request.
  useEffect(() => {
    if (undecided) void askPermission()
  }, [undecided, askPermission])

  // Order matters: a WalletConnect URI goes first, in upper or lower case, then onRaw may claim
  // the text, and only an unclaimed text is parsed for onResult. For example, " WC:abc " is
  // trimmed and goes to onWalletConnect as "WC:abc".
  const handle = (scanned: string) => {
    if (handled.current) return
    handled.current = true
    const text = scanned.trim()
    if (props.onWalletConnect && /^wc:/i.test(text)) props.onWalletConnect(text)
    else if (!props.onRaw?.(text)) props.onResult(parseScanned(text))
    // Closing comes last, so the parent has the text before it hides the scanner.
    props.onClose()
  }

  const pickPicture = async () => {
    const access = await requestMediaLibraryPermissionsAsync()
    if (!access.granted) {
      return Alert.alert(t('需要相册权限'), t('请在系统设置里开启相册访问'))
    }
    const picked = await launchImageLibraryAsync({ mediaTypes: ['images'], quality: 1 })
    // Cancelling leaves no assets, and the scanner stays open without a message.
    const picture = picked.assets?.[0]
    if (!picture) return
    // A picture that can't be decoded gets the same message as one without a code. Neither sets
    // handled, so the user can try again.
    const text = await decodeQr(picture.uri).catch(() => null)
    if (text) handle(text)
    else Alert.alert(t('未识别'), t('图片中未发现二维码'))
  }

  return (
    <View style={[styles.screen, { paddingTop: insets.top }]}>
      <View style={styles.bar}>
        <Pressable style={styles.side} onPress={props.onClose} accessibilityRole="button">
          <Text style={styles.action}>{t('关闭')}</Text>
        </Pressable>
        <Text numberOfLines={1} style={styles.title}>
          {t(props.title ?? '扫描收款地址')}
        </Text>
        <View style={[styles.side, { alignItems: 'flex-end' }]}>
          {props.allowAlbum && (
            <Pressable onPress={() => void pickPicture()} accessibilityRole="button">
              <Text style={styles.action}>{t('相册')}</Text>
            </Pressable>
          )}
        </View>
      </View>
      {permission?.granted && (
        <CameraView
          style={{ flex: 1 }}
          barcodeScannerSettings={{ barcodeTypes: ['qr'] }}
          onBarcodeScanned={({ data }) => handle(data)}
        />
      )}
      {permission && !permission.granted && (
        <View style={styles.refused}>
          <Text style={styles.hint}>
            {t(undecided ? '需要摄像头权限' : '摄像头权限已被拒绝,请在系统设置中开启')}
          </Text>
          <Pressable
            style={[S.btn, { width: 200 }]}
            accessibilityRole="button"
            onPress={() => {
              // Once the system no longer lets the app ask, only its settings can grant the
              // permission.
              if (undecided) void askPermission()
              else openAppSettings().catch(() => {}) // the text above says where to go
            }}
          >
            <Text style={S.btnText}>{t(undecided ? '授权摄像头' : '去设置')}</Text>
          </Pressable>
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: '#000' },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    height: 52,
    paddingHorizontal: 16,
    backgroundColor: theme.color.bg,
  },
  side: { minWidth: 56 },
  action: { fontFamily: theme.ff.bodyMed, fontSize: 15, color: theme.color.primary },
  title: {
    flex: 1,
    textAlign: 'center',
    fontFamily: theme.ff.bold,
    fontSize: 17,
    color: theme.color.text,
  },
  refused: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 18, padding: 32 },
  hint: { color: '#fff', textAlign: 'center', fontSize: 15, lineHeight: 22 },
})
