import { create } from 'zustand'

/** Whether the app waits for its user's answer: then the user does not wait for the app. */
export const useAsking = create(() => ({ isAsking: false }))
