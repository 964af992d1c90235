import { View } from 'react-native'
import { color } from '../ui/theme'

/** How far a page has come, from 0 to 1; nothing once it is there. */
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
