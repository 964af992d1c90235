import AsyncStorage from '@react-native-async-storage/async-storage'
import { create } from 'zustand'

/** In the order of their labels. */
export const segmentKeys = ['msg', 'feed', 'live'] as const
export type Segment = (typeof segmentKeys)[number]

const KEY = 'zl_social_seg_v1'

/** The part of the Social tab that was open last; null until it is known. */
export const useSegment = create<{ segment: Segment | null }>()((set) => {
  AsyncStorage.getItem(KEY)
    .catch(() => null)
    .then((stored) =>
      set(({ segment }) => ({
        segment: segment ?? segmentKeys.find((known) => known === stored) ?? 'feed',
      })),
    )
  return { segment: null }
})

export function chooseSegment(segment: Segment) {
  useSegment.setState({ segment })
  AsyncStorage.setItem(KEY, segment).catch(() => {}) // holds until the app ends
}
