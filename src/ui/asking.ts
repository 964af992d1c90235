import { create } from 'zustand'

/** Whether the app waits for its user's answer: then the user does not wait for the app. */
export const useAsking = create(() => ({ isAsking: false }))

export async function whileAsking<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  useAsking.setState({ isAsking: true })
  try {
    return await ask()
  } finally {
    useAsking.setState({ isAsking: false })
  }
}
