import { useEffect } from 'react'
import { AccessibilityInfo, Platform } from 'react-native'
import type { Spoken as Component } from './Spoken.types'

/** Only Android reads out what changes in a live region. */
export const Spoken: Component = ({ text }) => {
  useEffect(() => {
    if (Platform.OS === 'ios' && text) AccessibilityInfo.announceForAccessibility(text)
  }, [text])
  return null
}
