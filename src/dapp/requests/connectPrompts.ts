import { createStore } from 'zustand'
import type { Family, RequestingPage } from '../protocol'

type Addresses = Partial<Record<Family, string>>

export type ConnectPrompt = {
  /** Host of the page that asks. */
  host: string
  tab: string
  addresses: Addresses
  resolve(agreed: boolean): void
  answer: Promise<boolean>
}

const ownerOf = ({ addresses }: { addresses: Addresses }) => Object.values(addresses)[0]

/** A queue of connection prompts. Each tab shows its first one. */
export function createConnectPrompts() {
  const prompts = createStore<ConnectPrompt[]>()(() => [])

  /** Requests from the same site in a tab share one prompt. */
  function ask(
    host: string,
    addresses: Addresses,
    { tab, signal }: Pick<RequestingPage, 'tab' | 'signal'>,
  ): Promise<boolean> {
    // The page was closed in the meantime.
    if (signal.aborted) return Promise.resolve(false)
    const open = prompts
      .getState()
      .find(
        (prompt) =>
          prompt.tab === tab && prompt.host === host && ownerOf(prompt) === ownerOf({ addresses }),
      )
    if (open) return open.answer

    let settle: (agreed: boolean) => void = () => {}
    const answer = new Promise<boolean>((resolve) => {
      settle = resolve
    })
    const prompt: ConnectPrompt = {
      host,
      tab,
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
    signal.addEventListener('abort', () => prompt.resolve(false))
    return answer
  }

  return { prompts, ask }
}
