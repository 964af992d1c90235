import { fork } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import type { Drawn, News } from './drawPages'
import { refuseKey } from './refuse'

/** Other documents wait in the queue meanwhile. */
const RENDER_TIMEOUT_MS = 180_000

const pathOf = (place: string) => fileURLToPath(new URL(place, import.meta.url))

type Options = {
  folder: string
  mostPages: number
  onPage(done: number, total: number): void
  /** Aborts the process. */
  signal: AbortSignal
}

/**
 * Renders a document in a separate process, so that a malicious one can't use up the time and memory
 * of the service.
 */
export function renderInProcess(file: string, options: Options): Promise<Drawn> {
  const { folder, mostPages, onPage, signal } = options
  const drawer = fork(pathOf('drawPages.ts'), [file, folder, String(mostPages)], {
    cwd: pathOf('../..'),
    execArgv: ['--import', 'tsx'],
    stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
    killSignal: 'SIGKILL',
    signal,
  })
  const timer = setTimeout(() => drawer.kill('SIGKILL'), RENDER_TIMEOUT_MS)
  const drawn = new Promise<Drawn>((resolve, reject) => {
    const refuse = (errKey = 'live.media.err.convertFailed') => reject(refuseKey(errKey))
    drawer.on('message', (news: News) => {
      if ('drawn' in news) return resolve(news.drawn)
      if (!('done' in news)) return refuse(news.errKey)
      try {
        onPage(news.done, news.total)
      } catch (error) {
        reject(error)
      }
    })
    drawer.on('error', reject)
    drawer.on('exit', () => refuse())
  })
  return drawn.finally(() => {
    clearTimeout(timer)
    drawer.kill('SIGKILL')
  })
}
