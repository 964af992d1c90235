import { fork } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import type { Drawn, News } from './drawPages'
import { refuseKey } from './refuse'

/** A page that takes longer is never done. */
const PAGE_MS = 60_000

type Options = {
  folder: string
  mostPages: number
  onPage(done: number, total: number): void
  signal: AbortSignal
}

/**
 * Draws a document's pages in a process of its own: one that is made to use up all time and memory
 * takes nobody else's.
 */
export function renderApart(file: string, options: Options): Promise<Drawn> {
  const { folder, mostPages, onPage, signal } = options
  return new Promise((resolve, reject) => {
    const drawer = fork(
      fileURLToPath(new URL('drawPages.ts', import.meta.url)),
      [file, folder, String(mostPages)],
      {
        cwd: fileURLToPath(new URL('../..', import.meta.url)),
        execArgv: ['--import', 'tsx', '--max-old-space-size=1024'],
        stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
        killSignal: 'SIGKILL',
        signal,
      },
    )
    const fail = (error: unknown) => {
      drawer.kill('SIGKILL')
      reject(error)
    }
    const giveUp = () => fail(refuseKey('live.media.err.convertFailed'))
    const late = setTimeout(giveUp, PAGE_MS)
    drawer.on('message', (news: News) => {
      late.refresh()
      if ('drawn' in news) resolve(news.drawn)
      else if ('done' in news) {
        try {
          onPage(news.done, news.total)
        } catch (error) {
          fail(error)
        }
      } else fail(refuseKey(news.errKey ?? 'live.media.err.convertFailed'))
      if ('drawn' in news) drawer.disconnect()
    })
    drawer.on('error', fail)
    drawer.on('exit', () => {
      clearTimeout(late)
      giveUp()
    })
  })
}
