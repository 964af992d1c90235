import { Platform } from 'react-native'
import { findQr } from './decodeQr'

/**
 * expo-camera uses the browser's `BarcodeDetector`. If there is none, it would download a polyfill from a
 * third-party host, so we bring our own. It returns only the text of a code, not its position.
 */
class QrDetector {
  async detect(frame: ImageBitmap) {
    const rawValue = await findQr(frame, [800])
    const { width, height } = frame
    const boundingBox = { x: 0, y: 0, width, height }
    return rawValue ? [{ format: 'qr_code', rawValue, boundingBox, cornerPoints: [] }] : []
  }
}

// On phones, the camera view reads codes.
if (Platform.OS === 'web' && !('BarcodeDetector' in globalThis)) {
  Object.assign(globalThis, { BarcodeDetector: QrDetector })
}
