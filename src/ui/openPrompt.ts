import { create } from 'zustand'

/** Whether the app waits for its user's answer: then the user does not wait for the app. */
export const useOpenPrompt = create(() => ({ isAsking: false }))

export async function withOpenPrompt<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  useOpenPrompt.setState({ isAsking: true })
  try {
    return await ask()
  } finally {
    useOpenPrompt.setState({ isAsking: false })
  }
}
