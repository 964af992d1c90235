/*
 * Leaves the search to expo-camera; an empty text counts as no code.
 */
import { scanFromURLAsync } from 'expo-camera'
import type { DecodeQr } from './decodeQr.types'

export const decodeQr: DecodeQr = async (pictureUri) => {
  const [code] = await scanFromURLAsync(pictureUri, ['qr'])
  return code?.data || null
}
