import { z } from 'zod'
import type { App } from '../../requests'

const MOST = 200_000
const body = z.object({
  query: z.string().max(MOST),
  variables: z.record(z.string(), z.unknown()).nullish(),
})

export type Answers = Record<string, (variables: never) => unknown>

/**
 * Stands in for a GraphQL node: it knows the queries of the chain's own library by their names, and always
 * answers all that one of them can ask for.
 */
export function serveQueries(app: App, path: string, answers: Answers) {
  app.post(path, { schema: { body }, bodyLimit: 2 * MOST }, async ({ body }) => {
    const name = /^\s*(?:query|mutation)\s+(\w+)/.exec(body.query)?.[1] ?? ''
    try {
      const answer = Object.hasOwn(answers, name) ? answers[name] : undefined
      if (!answer) throw new Error(`Unknown query: ${name}`)
      return { data: await answer((body.variables ?? {}) as never) }
    } catch (error) {
      return { data: null, errors: [{ message: (error as Error).message }] }
    }
  })
}
