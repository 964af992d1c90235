/*
 * Runs the key rounds in a worker and answers each task with its value or error. Tasks that arrive
 * while the WebAssembly library loads wait for it.
 */
import '../polyfills'
import init, * as dkls from '@silencelaboratories/dkls-wasm-ll-web'
import { type KeyRounds, keyRounds } from './keyRounds'

export type Task = { id: number; name: keyof KeyRounds; args: unknown[] }
export type TaskOutcome = { id: number } & ({ value: unknown } | { message: string; name: string })

const loaded = init().then(() => keyRounds(dkls))
loaded.catch((error) =>
  // An uncaught error tells the page to start another worker.
  setTimeout(() => {
    throw error
  }),
)

// Tasks can overlap and finish in a different order, so each answer repeats its task's `id`.
self.onmessage = async ({ data }: MessageEvent<Task>) => {
  const { id, name, args } = data
  const answer = (outcome: TaskOutcome) => self.postMessage(outcome)
  const rounds = await loaded.catch(() => null)
  if (!rounds) return // the page replaces this worker
  try {
    const run = rounds[name] as (...args: unknown[]) => Promise<unknown>
    answer({ id, value: await run(...args) })
  } catch (error) {
    // Only the name and message reach the page; other error properties are dropped.
    const { name, message } = error instanceof Error ? error : new Error(String(error))
    answer({ id, name, message })
  }
}
