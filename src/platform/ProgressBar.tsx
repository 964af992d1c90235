import { View } from 'react-native'
import { color } from '../ui/theme'

/** Loading progress of a page, from 0 to 1. Disappears when the page has loaded. */
export function ProgressBar({ progress }: { progress: number }) {
  if (progress >= 1) return null
  return (
    <View
      pointerEvents="none"
      style={{
        position: 'absolute',
        top: 0,
        start: 0,
        height: 2,
        width: `${Math.max(10, Math.round(progress * 100))}%`,
        backgroundColor: color.primary,
      }}
    />
  )
}
