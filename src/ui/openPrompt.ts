import { create } from 'zustand'

/** True while a dialog waits for the user. Then the app is not slow. */
export const useOpenPrompt = create(() => ({ isAsking: false }))

export async function withOpenPrompt<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  useOpenPrompt.setState({ isAsking: true })
  try {
    return await ask()
  } finally {
    useOpenPrompt.setState({ isAsking: false })
  }
}
