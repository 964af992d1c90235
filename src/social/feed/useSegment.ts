import AsyncStorage from '@react-native-async-storage/async-storage'
import { useEffect, useState } from 'react'
import { type Segment, segmentKeys } from './segments'

const KEY = 'zl_social_seg_v1'

/** The part of the Social tab that was open last; null until it is known. */
export function useSegment(): [Segment | null, (segment: Segment) => void] {
  const [segment, setSegment] = useState<Segment | null>(null)

  useEffect(() => {
    AsyncStorage.getItem(KEY)
      .catch(() => null)
      .then((stored) => setSegment(segmentKeys.find((known) => known === stored) ?? 'feed'))
  }, [])

  function choose(segment: Segment) {
    setSegment(segment)
    AsyncStorage.setItem(KEY, segment).catch(() => {}) // holds until the app ends
  }
  return [segment, choose]
}
