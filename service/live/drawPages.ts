import { readFileSync } from 'node:fs'
import { ServiceError } from '../errors'
import { renderPages } from './renderPages'

export type Drawn = { pages: number; aspect: number }

/** What this program says to the one that started it. */
export type News = { done: number; total: number } | { drawn: Drawn } | { errKey?: string }

const [file = '', folder = '', mostPages] = process.argv.slice(2)
const tell = (news: News) => void process.send?.(news)

process.on('disconnect', () => process.exit())

renderPages(readFileSync(file), {
  folder,
  mostPages: Number(mostPages),
  onPage: (done, total) => tell({ done, total }),
}).then(
  (drawn) => tell({ drawn }),
  (error) => tell({ errKey: error instanceof ServiceError ? error.errKey : undefined }),
)
