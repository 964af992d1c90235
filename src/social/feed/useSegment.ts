import AsyncStorage from '@react-native-async-storage/async-storage'
import { create } from 'zustand'

/** In display order. */
export const segmentKeys = ['msg', 'feed', 'live'] as const
export type Segment = (typeof segmentKeys)[number]

/** The selected segment of the feed. */
export type Chip = 'rec' | 'following' | 'rank'

const KEY = 'zl_social_seg_v1'

type Chosen = {
  /** The last open part of the Social tab. Null until it is loaded. */
  segment: Segment | null
  chip: Chip
}

export const useSegment = create<Chosen>()((set) => {
  AsyncStorage.getItem(KEY)
    .catch(() => null)
    .then((stored) =>
      set(({ segment }) => ({
        segment: segment ?? segmentKeys.find((key) => key === stored) ?? 'feed',
      })),
    )
  return { segment: null, chip: 'rec' }
})

export const chooseChip = (chip: Chip) => useSegment.setState({ chip })

/** Always starts with the recommended posts. */
export function chooseSegment(segment: Segment) {
  useSegment.setState({ segment, chip: 'rec' })
  AsyncStorage.setItem(KEY, segment).catch(() => {}) // kept until the app closes
}
