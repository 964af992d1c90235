import type { ScreenSharing } from './screenSharing.types'

/** The browser asks what to share, and leaves the sound out where it cannot. */
export const screenSharing: ScreenSharing = {
  screen: !!navigator.mediaDevices?.getDisplayMedia,
  sound: true,
}
