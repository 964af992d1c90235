/*
 * Passes format and quality to the native capture, but not `scale`.
 */
import { captureRef } from 'react-native-view-shot'
import type { CaptureView } from './captureView.types'

export const captureView: CaptureView = (view, { format, quality }) =>
  captureRef(view, { format, quality, result: 'tmpfile' })
