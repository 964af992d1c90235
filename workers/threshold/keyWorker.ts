import init, * as dkls from '@silencelaboratories/dkls-wasm-ll-web'
import { type KeyRounds, keyRounds } from './keyRounds'

export type Task = { id: number; name: keyof KeyRounds; args: unknown[] }
export type Outcome = { id: number } & ({ value: unknown } | { message: string })

const loaded = init().then(() => keyRounds(dkls))
loaded.catch(() => undefined) // each task reports it

self.onmessage = async ({ data }: MessageEvent<Task>) => {
  const { id, name, args } = data
  const answer = (outcome: Outcome) => self.postMessage(outcome)
  try {
    const run = (await loaded)[name] as (...args: unknown[]) => Promise<unknown>
    answer({ id, value: await run(...args) })
  } catch (error) {
    answer({ id, message: error instanceof Error ? error.message : String(error) })
  }
}
