import { createStore } from 'zustand'

export type ConnectPrompt = {
  /** Host of the page that wants to see the wallet. */
  host: string
  addresses: readonly string[]
  resolve(agreed: boolean): void
  answer: Promise<boolean>
}

/** The first prompt shows, the others wait for their turn. */
export function createConnectPrompts() {
  const prompts = createStore<ConnectPrompt[]>()(() => [])

  /** Requests of one site share its prompt and the answer to it. */
  function ask(host: string, addresses: readonly string[], gone?: AbortSignal): Promise<boolean> {
    const open = prompts
      .getState()
      .find((prompt) => prompt.host === host && prompt.addresses[0] === addresses[0])
    if (open) return open.answer

    let settle: (agreed: boolean) => void = () => {}
    const answer = new Promise<boolean>((resolve) => {
      settle = resolve
    })
    const prompt: ConnectPrompt = {
      host,
      addresses,
      answer,
      resolve(agreed) {
        prompts.setState(
          prompts.getState().filter((other) => other !== prompt),
          true,
        )
        settle(agreed)
      },
    }
    prompts.setState([...prompts.getState(), prompt], true)
    gone?.addEventListener('abort', () => prompt.resolve(false))
    return answer
  }

  return { prompts, ask }
}
