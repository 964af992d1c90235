/*
 * Loads the hall's rooms and the upcoming schedules into the store, and creates, starts, cancels
 * and sets reminders for schedules. Errors of the service become return values, so callers need no
 * `catch`. Reminding and cancelling wait for the service and then patch the loaded list instead of
 * fetching it again.
 */
import { Live, type NewLiveSchedule } from '../../api/live'
import { openingError } from './openingError'
import type { GetLive, NewRoom, SetLive } from './state'

/** Only the result of the last search is shown. */
let searches = 0

/** The actions return whether they succeeded. */
export const hallActions = (set: SetLive, get: GetLive) => ({
  async loadHall(text?: string): Promise<boolean> {
    // If search 1 answers after search 2 has started, 1 no longer equals `searches` and its rooms
    // are dropped, though it still returns true.
    const search = ++searches
    try {
      const { rooms = [] } = await Live.hall(text)
      if (search === searches) set({ hall: rooms })
      return true
    } catch {
      return false // the known rooms stay
    }
  },

  async loadUpcoming(): Promise<boolean> {
    try {
      const { schedules = [] } = await Live.upcomingSchedules()
      set({ upcoming: schedules })
      return true
    } catch {
      return false // the known schedules stay
    }
  },

  async createSchedule(plan: NewLiveSchedule): Promise<{ isSaved: boolean; error?: string }> {
    try {
      return { isSaved: !!(await Live.createSchedule(plan)).schedule }
    } catch (error) {
      return { isSaved: false, error: openingError(error) }
    }
  },

  async remindSchedule(id: number, reminded: boolean): Promise<boolean> {
    try {
      await Live.remindSchedule(id, reminded)
    } catch {
      return false // the reminder stays as it was
    }
    // An unknown count is taken as 0, and removing a reminder from 0 stays at 0 instead of giving
    // -1.
    const step = reminded ? 1 : -1
    set({
      upcoming: get().upcoming.map((schedule) =>
        schedule.id === id
          ? { ...schedule, reminded, remindCount: Math.max(0, (schedule.remindCount ?? 0) + step) }
          : schedule,
      ),
    })
    return true
  },

  async startSchedule(id: number): Promise<NewRoom> {
    try {
      const { code } = await Live.startSchedule(id)
      // Awaited inside the `try`, so an error while entering the room is also returned to the
      // caller.
      if (code) await get().openOwnRoom(code)
      return { code }
    } catch (error) {
      return { error: openingError(error) }
    }
  },

  async cancelSchedule(id: number): Promise<boolean> {
    try {
      await Live.cancelSchedule(id)
    } catch {
      return false // the schedule stays
    }
    set({ upcoming: get().upcoming.filter((schedule) => schedule.id !== id) })
    return true
  },
})
