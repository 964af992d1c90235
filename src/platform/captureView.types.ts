import type { RefObject } from 'react'
import type { View } from 'react-native'

type CaptureOptions = {
  format: 'jpg' | 'png'
  /** 0 to 1, for JPEG only. */
  quality?: number
  /** Pixels per point, on platforms that support it. Others use the screen's ratio. */
  scale?: number
}

/** Renders a view to a picture. Returns the URI of a temporary file. */
export type CaptureView = (view: RefObject<View | null>, options: CaptureOptions) => Promise<string>
