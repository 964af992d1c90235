import { createStore } from 'zustand'
import type { Family, RequestingPage } from '../protocol'

type Addresses = Partial<Record<Family, string>>

export type ConnectPrompt = {
  /** Host of the page that wants to see the wallet. */
  host: string
  tab: string
  addresses: Addresses
  resolve(agreed: boolean): void
  answer: Promise<boolean>
}

const ownerOf = ({ addresses }: { addresses: Addresses }) => Object.values(addresses)[0]

/** The first prompt of a tab shows, the others wait for their turn. */
export function createConnectPrompts() {
  const prompts = createStore<ConnectPrompt[]>()(() => [])

  /** Requests of one site in a tab share their prompt and the answer to it. */
  function ask(
    host: string,
    addresses: Addresses,
    { tab, gone }: Pick<RequestingPage, 'tab' | 'gone'>,
  ): Promise<boolean> {
    // It left while it was looked up whether it may see the wallet.
    if (gone.aborted) return Promise.resolve(false)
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
    gone.addEventListener('abort', () => prompt.resolve(false))
    return answer
  }

  return { prompts, ask }
}
