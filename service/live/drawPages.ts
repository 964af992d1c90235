import { readFileSync } from 'node:fs'
import { Worker } from 'node:worker_threads'
import { ServiceError } from '../errors'
import { renderPages } from './renderPages'

/** Limits documents that need an extreme amount of memory. */
const MAX_MEMORY = 1.5 * 1024 ** 3

export type Drawn = { pages: number; aspect: number }

/** Messages to the parent process. */
export type News = { done: number; total: number } | { drawn: Drawn } | { errKey?: string }

const [file = '', folder = '', mostPages] = process.argv.slice(2)
const sendToParent = (message: News) => void process.send?.(message)

// In another thread, because an endless document would block a timer in this one.
const guard = `
  const { ppid } = process
  setInterval(() => {
    const isTooLarge = process.memoryUsage.rss() > ${MAX_MEMORY}
    if (isTooLarge || process.ppid !== ppid) process.kill(process.pid, 'SIGKILL')
  }, 200)`
new Worker(guard, { eval: true, execArgv: [] })

renderPages(readFileSync(file), {
  folder,
  mostPages: Number(mostPages),
  onPage: (done, total) => sendToParent({ done, total }),
}).then(
  (drawn) => sendToParent({ drawn }),
  (error) => sendToParent({ errKey: error instanceof ServiceError ? error.errKey : undefined }),
)
