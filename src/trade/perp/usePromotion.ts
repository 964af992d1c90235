import AsyncStorage from '@react-native-async-storage/async-storage'
import { useEffect, useState } from 'react'
import { DAY } from '../../platform/durations'
import { osdexPromoPublic } from '../exchange/promotions'
import type { PerpPromo } from '../exchange/records'

const FIRST_VISIT = 'zv_perp_first_visit_v1'
const SEEN = 'zv_perp_promo_seen_v2'
const PAUSE_MS = 7 * DAY

/** The promotion to show now: none on the first visit, and then at most one a week. */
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

/** Changing between the two ways to trade is no new visit; starting the app anew is one. */
let isVisiting = false

export function usePromotion() {
  const [promotion, setPromotion] = useState<PerpPromo | null>(null)
  useEffect(() => {
    if (isVisiting) return
    isVisiting = true
    let wanted = true
    async function look() {
      const due = await duePromotion()
      if (!wanted || !due) return
      setPromotion(due)
      await AsyncStorage.setItem(SEEN, String(Date.now()))
    }
    look().catch(() => {}) // an offer can wait for the next visit
    return () => {
      wanted = false
    }
  }, [])
  return promotion
}
