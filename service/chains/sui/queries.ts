import { z } from 'zod'
import type { App } from '../../requests'

const MAX_QUERY_LENGTH = 200_000
const body = z.object({
  query: z.string().max(MAX_QUERY_LENGTH),
  variables: z.record(z.string(), z.unknown()).nullish(),
})

export type Answers = Record<string, (variables: never) => unknown>

/**
 * Serves the GraphQL queries of the chain's own library. Recognizes them by name, and always
 * returns all fields that the query can ask for.
 */
export function serveQueries(app: App, path: string, answers: Answers) {
  app.post(path, { schema: { body }, bodyLimit: 2 * MAX_QUERY_LENGTH }, async ({ body }) => {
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
