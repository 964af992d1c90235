import { AccessibilityInfo } from 'react-native'
import { create } from 'zustand'

const useSystem = create(() => ({ lessMotion: false }))
const follow = (lessMotion: boolean) => useSystem.setState({ lessMotion })
AccessibilityInfo.isReduceMotionEnabled().then(follow, () => {}) // Keeps animations if unknown.
AccessibilityInfo.addEventListener('reduceMotionChanged', follow)

/** Whether the user has turned on "Reduce motion": no slide and no automatic animations then. */
export const useReducedMotion = () => useSystem(({ lessMotion }) => lessMotion)
