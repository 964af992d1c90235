import type { KeyRounds } from './keyRounds'
import type { Task, TaskOutcome } from './keyWorker'
import { startKeyWorker } from './startKeyWorker'

type Open = { resolve(value: unknown): void; reject(error: Error): void }

/** Runs slow calculations in a Web Worker, because the browser build shares its thread with the page. */
export function inWorker(): KeyRounds {
  const open = new Map<number, Open>()
  let lastId = 0
  let worker: Worker | undefined = start()

  function start(): Worker {
    const started = startKeyWorker()
    started.onmessage = ({ data }: MessageEvent<TaskOutcome>) => {
      const task = open.get(data.id)
      open.delete(data.id)
      if ('value' in data) task?.resolve(data.value)
      else task?.reject(Object.assign(new Error(data.message), { name: data.name }))
    }
    // The worker's code failed to load. The next task starts a new worker.
    started.onerror = () => {
      started.terminate()
      worker = undefined
      for (const task of open.values()) {
        task.reject(new Error('网络不稳导致钱包内核加载失败,请检查网络后重试。'))
      }
      open.clear()
    }
    return started
  }

  const run = <Name extends keyof KeyRounds>(name: Name) =>
    ((...args: unknown[]) =>
      new Promise((resolve, reject) => {
        lastId += 1
        open.set(lastId, { resolve, reject })
        worker ??= start()
        worker.postMessage({ id: lastId, name, args } satisfies Task)
      })) as KeyRounds[Name]

  return { createKeys: run('createKeys'), signEcdsa: run('signEcdsa') }
}
