import AsyncStorage from '@react-native-async-storage/async-storage'
import { create } from 'zustand'

/** In the order of their labels. */
export const segmentKeys = ['msg', 'feed', 'live'] as const
export type Segment = (typeof segmentKeys)[number]

/** Which posts the feed shows, or that it ranks people. */
export type Chip = 'rec' | 'following' | 'rank'

const KEY = 'zl_social_seg_v1'

type Chosen = {
  /** The part of the Social tab that was open last; null until it is known. */
  segment: Segment | null
  chip: Chip
}

export const useSegment = create<Chosen>()((set) => {
  AsyncStorage.getItem(KEY)
    .catch(() => null)
    .then((stored) =>
      set(({ segment }) => ({
        segment: segment ?? segmentKeys.find((known) => known === stored) ?? 'feed',
      })),
    )
  return { segment: null, chip: 'rec' }
})

export const chooseChip = (chip: Chip) => useSegment.setState({ chip })

/** The feed begins with what everybody sees. */
export function chooseSegment(segment: Segment) {
  useSegment.setState({ segment, chip: 'rec' })
  AsyncStorage.setItem(KEY, segment).catch(() => {}) // holds until the app ends
}
