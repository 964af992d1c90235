import { AccessibilityInfo } from 'react-native'
import { create } from 'zustand'

const useSystem = create(() => ({ lessMotion: false }))
const follow = (lessMotion: boolean) => useSystem.setState({ lessMotion })
AccessibilityInfo.isReduceMotionEnabled().then(follow, () => {}) // then all moves as usual
AccessibilityInfo.addEventListener('reduceMotionChanged', follow)

/** Whether the phone asks for less motion: then nothing turns by itself, and nothing slides. */
export const useReducedMotion = () => useSystem(({ lessMotion }) => lessMotion)
