/*
 * Turns the state of the camera permission into a view. It draws nothing while the state loads,
 * the camera once access is granted, and otherwise a hint with one button. Texts go to onCode
 * unfiltered, so the caller must cope with repeats.
 */
import { CameraView, useCameraPermissions } from 'expo-camera'
import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { useT } from '../i18n/i18n'
import { centred } from '../ui/theme'
import { GradientButton } from '../ui/walletKit'
import '../platform/barcodeDetector'
import { openAppSettings } from '../platform/links'
import { Text } from '../ui/Text'

/** Reports each QR code in the camera's view. Without permission, shows a button to ask for it. */
export function QrCamera({ onCode }: { onCode: (text: string) => void }) {
  const t = useT()
  const [permission, askPermission] = useCameraPermissions()
  // False while the permission is still null, so the effect below waits for the real state. It is
  // also false after a final refusal, when only the system settings can help and the button leads
  // there.
  const undecided = permission !== null && !permission.granted && permission.canAskAgain

  useEffect(() => {
    if (undecided) void askPermission()
  }, [undecided, askPermission])

  if (!permission) return null
  if (permission.granted) {
    return (
      <CameraView
        style={{ flex: 1 }}
        barcodeScannerSettings={{ barcodeTypes: ['qr'] }}
        onBarcodeScanned={({ data }) => onCode(data)}
      />
    )
  }
  return (
    <View style={styles.refused}>
      <Text style={styles.hint}>
        {t(undecided ? '需要摄像头权限' : '摄像头权限已被拒绝,请在系统设置中开启')}
      </Text>
      <GradientButton
        label={t(undecided ? '授权摄像头' : '去设置')}
        onPress={() => {
          if (undecided) void askPermission()
          else openAppSettings().catch(() => {}) // The text above names the settings.
        }}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  refused: { ...centred, flex: 1, gap: 18, padding: 32 },
  hint: { color: '#fff', textAlign: 'center', fontSize: 15, lineHeight: 22 },
})
