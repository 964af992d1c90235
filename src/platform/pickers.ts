/*
 * Opens the system's pickers for media, the camera and documents. Each function imports its
 * picker's module when called, so nothing of it loads earlier, and starts it through
 * showSystemSheet.
 */
import type { DocumentPickerOptions } from 'expo-document-picker'
import type { ImagePickerOptions } from 'expo-image-picker'
import { showSystemSheet } from './transitions'

export type { ImagePickerAsset } from 'expo-image-picker'

/**
 * Has the shape of the pickers' own result when the user backs out, so callers need no further
 * case for it.
 */
const CANCELED = { canceled: true, assets: null } as const

export async function pickMedia(options: ImagePickerOptions) {
  const { launchImageLibraryAsync } = await import('expo-image-picker')
  return showSystemSheet(() => launchImageLibraryAsync(options), CANCELED)
}

/** Returns null if the user does not allow the camera. */
export async function takePicture(options: ImagePickerOptions) {
  const { launchCameraAsync, requestCameraPermissionsAsync } = await import('expo-image-picker')
  const { granted } = await requestCameraPermissionsAsync()
  return granted ? showSystemSheet(() => launchCameraAsync(options), CANCELED) : null
}

export async function pickDocument(options: DocumentPickerOptions) {
  const { getDocumentAsync } = await import('expo-document-picker')
  return showSystemSheet(() => getDocumentAsync(options), CANCELED)
}
