import { useEffect } from 'react'
import { AccessibilityInfo, Platform } from 'react-native'

/** Has an iPhone say a text that changes by itself: all others read out what changes in a live region. */
export function Announce({ text }: { text: string }) {
  useEffect(() => {
    if (Platform.OS === 'ios' && text) AccessibilityInfo.announceForAccessibility(text)
  }, [text])
  return null
}
