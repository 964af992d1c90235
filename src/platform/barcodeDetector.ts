import { Platform } from 'react-native'
import { findQr } from './decodeQr'

/**
 * The camera reads codes with the browser's own detector. Where there is none, its library would
 * fetch one from a host outside, so this takes the place. It says what a code holds, not where it is.
 */
class QrDetector {
  async detect(frame: ImageBitmap) {
    const rawValue = await findQr(frame, [800])
    const { width, height } = frame
    const boundingBox = { x: 0, y: 0, width, height }
    return rawValue ? [{ format: 'qr_code', rawValue, boundingBox, cornerPoints: [] }] : []
  }
}

// Phones read codes in the camera itself.
if (Platform.OS === 'web' && !('BarcodeDetector' in globalThis)) {
  Object.assign(globalThis, { BarcodeDetector: QrDetector })
}
