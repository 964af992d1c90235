import AsyncStorage from '@react-native-async-storage/async-storage'
import { useEffect, useState } from 'react'
import { DAY } from '../../platform/durations'
import { osdexPromoPublic } from '../exchange/promotions'
import type { PerpPromo } from '../exchange/records'

const FIRST_VISIT = 'zv_perp_first_visit_v1'
const SEEN = 'zv_perp_promo_seen_v2'
const PAUSE_MS = 7 * DAY

/** Returns the promotion to show: none on the first visit, then at most one a week. */
async function duePromotion(): Promise<PerpPromo | undefined> {
  const now = Date.now()
  if (!(await AsyncStorage.getItem(FIRST_VISIT))) {
    await AsyncStorage.setItem(FIRST_VISIT, String(now))
    return
  }
  const seenAt = Number(await AsyncStorage.getItem(SEEN)) || 0
  if (now - seenAt < PAUSE_MS) return
  return (await osdexPromoPublic()).find(({ asBonus, remaining = 1 }) => asBonus && remaining > 0)
}

/** A visit lasts until the app restarts, also when the user switches to swaps in between. */
let isVisiting = false

export function usePromotion() {
  const [promotion, setPromotion] = useState<PerpPromo | null>(null)
  useEffect(() => {
    if (isVisiting) return
    isVisiting = true
    let isActive = true
    async function look() {
      const due = await duePromotion()
      if (!isActive || !due) return
      setPromotion(due)
      await AsyncStorage.setItem(SEEN, String(Date.now()))
    }
    look().catch(() => {}) // tried again on the next visit
    return () => {
      isActive = false
    }
  }, [])
  return promotion
}
