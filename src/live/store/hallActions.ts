import { Live } from '../../api/live'
import type { GetLive, HallActions, SetLive } from './state'

/** Whichever search was asked for last is the one that shows. */
let searches = 0

export const hallActions = (set: SetLive, get: GetLive): HallActions => ({
  async loadHall(text) {
    const search = ++searches
    try {
      const { rooms = [] } = await Live.hall(text)
      if (search === searches) set({ hall: rooms })
    } catch {
      // The rooms already shown stay.
    }
  },

  async loadUpcoming() {
    try {
      const { schedules = [] } = await Live.upcomingSchedules()
      set({ upcoming: schedules })
    } catch {
      // The schedules already shown stay.
    }
  },

  async createSchedule(plan) {
    try {
      return !!(await Live.createSchedule(plan)).schedule
    } catch {
      return false
    }
  },

  async remindSchedule(id, reminded) {
    try {
      await Live.remindSchedule(id, reminded)
    } catch {
      return // The bell stays as it was.
    }
    const step = reminded ? 1 : -1
    set({
      upcoming: get().upcoming.map((schedule) =>
        schedule.id === id
          ? { ...schedule, reminded, remindCount: Math.max(0, (schedule.remindCount ?? 0) + step) }
          : schedule,
      ),
    })
  },

  async startSchedule(id) {
    try {
      return (await Live.startSchedule(id)).code ?? null
    } catch {
      return null
    }
  },

  async cancelSchedule(id) {
    try {
      await Live.cancelSchedule(id)
    } catch {
      return // It still stands.
    }
    set({ upcoming: get().upcoming.filter((schedule) => schedule.id !== id) })
  },
})
