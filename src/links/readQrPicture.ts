import { launchImageLibraryAsync, requestMediaLibraryPermissionsAsync } from 'expo-image-picker'
import { Alert } from '../platform/alert'
import { decodeQr } from '../platform/decodeQr'

/** Lets the user choose a picture and answers the text of its QR code; says so when it has none. */
export async function readQrPicture(t: (text: string) => string): Promise<string | null> {
  const access = await requestMediaLibraryPermissionsAsync()
  if (!access.granted) {
    Alert.alert(t('需要相册权限'), t('请在系统设置里开启相册访问'))
    return null
  }
  try {
    const picked = await launchImageLibraryAsync({ mediaTypes: ['images'], quality: 1 })
    const picture = picked.assets?.[0]
    if (!picture) return null
    const text = await decodeQr(picture.uri)
    if (text) return text
  } catch {
    // A picture that cannot be read shows no code either.
  }
  Alert.alert(t('未识别'), t('图片中未发现二维码'))
  return null
}
