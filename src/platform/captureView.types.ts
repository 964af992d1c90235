import type { RefObject } from 'react'
import type { View } from 'react-native'

type CaptureOptions = {
  format: 'jpg' | 'png'
  /** 0 to 1; for JPEG. */
  quality?: number
  /** Pixels for one point of the layout, where the platform can choose; else the screen's own. */
  scale?: number
}

/** Takes a picture of a view as the screen shows it. Answers the address of a temporary file. */
export type CaptureView = (view: RefObject<View | null>, options: CaptureOptions) => Promise<string>
