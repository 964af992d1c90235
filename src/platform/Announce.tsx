import { useEffect } from 'react'
import { AccessibilityInfo, Platform } from 'react-native'

/** Screen reader announcements of a changing text on iOS, which has no live regions. */
export function Announce({ text }: { text: string }) {
  useEffect(() => {
    if (Platform.OS === 'ios' && text) AccessibilityInfo.announceForAccessibility(text)
  }, [text])
  return null
}
