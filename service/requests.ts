import type { IncomingMessage, ServerResponse } from 'node:http'
import type {
  FastifyBaseLogger,
  FastifyInstance,
  FastifyRequest,
  FastifyTypeProvider,
  RawServerDefault,
} from 'fastify'
import { z } from 'zod'
import { ServiceError } from './errors'

/** Handlers only get fields that their route describes, with the described types. */
interface Described extends FastifyTypeProvider {
  validator: this['schema'] extends z.ZodType ? z.output<this['schema']> : undefined
}

export type App = FastifyInstance<
  RawServerDefault,
  IncomingMessage,
  ServerResponse,
  FastifyBaseLogger,
  Described
>

/** The part of a request that helpers need. */
export type RequestOf<Params> = Pick<FastifyRequest, 'headers'> & { params: Params }

type Fields = z.ZodRawShape
type Part<Name extends string, Shape> = Shape extends Fields
  ? { [name in Name]: z.ZodObject<Shape> }
  : unknown

/** Describes the path, query and body of a route. Handlers don't get other fields. */
export function takes<
  Params extends Fields | undefined = undefined,
  Query extends Fields | undefined = undefined,
  Body extends Fields | undefined = undefined,
>({ params, query, body }: { params?: Params; query?: Query; body?: Body }) {
  const schema = {
    ...(params && { params: z.object(params) }),
    ...(query && { querystring: z.object(query) }),
    ...(body && { body: z.object(body) }),
  }
  return {
    schema: schema as Part<'params', Params> & Part<'querystring', Query> & Part<'body', Body>,
  }
}

/** An escaped zero character, where the database would truncate a text. */
const ZERO = /(?<!\\)(?:\\\\)*\\u0000/

const MAX_DEPTH = 100

/** Deeply nested values can be parsed, but not serialized again. */
const isTooDeep = (sent: unknown, levels = 0): boolean =>
  typeof sent === 'object' &&
  sent !== null &&
  (levels > MAX_DEPTH || Object.values(sent).some((inner) => isTooDeep(inner, levels + 1)))

/**
 * Maximum number of values in a request. Long requests contain long texts, such as pictures, scripts and
 * keys.
 */
const MAX_VALUES = 100_000

/** Parsing millions of values takes seconds, and blocks all other requests. */
function hasTooManyValues(text: string): boolean {
  let count = 0
  for (const character of ',[{') {
    for (
      let index = text.indexOf(character);
      index >= 0;
      index = text.indexOf(character, index + 1)
    ) {
      count++
      if (count > MAX_VALUES) return true
    }
  }
  return false
}

/** Parses a JSON body, which may be empty. */
export function parseJson(text: string): unknown {
  if (text.includes('\\u0000') && ZERO.test(text)) throw new SyntaxError('zero character')
  if (text.length > MAX_VALUES && hasTooManyValues(text)) throw new SyntaxError('too many values')
  const sent = text ? JSON.parse(text) : undefined
  if (isTooDeep(sent)) throw new SyntaxError('nested too deeply')
  return sent
}

/** Parses a frame of a web socket. Returns null if it is invalid. */
export function readFrame<Schema extends z.ZodType>(frame: Schema, text: unknown) {
  try {
    return frame.safeParse(parseJson(String(text))).data ?? null
  } catch {
    return null
  }
}

/** Removes data that the handler doesn't expect. */
const nothing = z.unknown().transform(() => undefined)

/** Request validation: checks all requests against the descriptions of their routes. */
export function validateRequests(app: App) {
  app.removeContentTypeParser('application/json')
  app.addContentTypeParser('application/json', { parseAs: 'string' }, (_request, text, done) => {
    try {
      done(null, parseJson(text as string))
    } catch {
      done(new ServiceError(400, '请求参数有误', 'BAD_JSON'))
    }
  })

  app.addHook('onRequest', async ({ url }) => {
    if (url.includes('%00')) throw new ServiceError(400, '请求参数有误', 'BAD_REQUEST')
  })

  app.addHook('onRoute', (route) => {
    const { method, url } = route
    if (url.includes(':') && !route.schema?.params) {
      throw new Error(`${method} ${url} does not describe its path parameters`)
    }
    const hasBody = !/^(GET|HEAD|OPTIONS)/.test(String(method))
    route.schema = { querystring: nothing, ...(hasBody && { body: nothing }), ...route.schema }
    const { handler } = route
    if (hasBody) {
      // Handlers without a result return `{ ok: true }`.
      route.handler = async function (request, reply) {
        const result = await handler.call(this, request, reply)
        return result === undefined && !reply.sent ? { ok: true } : result
      }
    }
  })

  app.setValidatorCompiler<z.ZodType>(({ schema }) => (sent) => {
    try {
      const { success, data, error } = schema.safeParse(sent ?? {})
      return success ? { value: data } : { error: toServiceError(error) }
    } catch (error) {
      if (error instanceof ServiceError) return { error } // a field with its own error message
      throw error
    }
  })
}

function toServiceError({ issues: [issue] }: z.ZodError) {
  const isLong = issue?.code === 'too_big' && issue.origin === 'string'
  // The app checks what users enter, so other errors come from outdated apps.
  const [message, code] = isLong ? ['内容过长', 'TOO_LONG'] : ['请更新 App 后重试', 'BAD_REQUEST']
  return new ServiceError(400, message, code, undefined, { field: issue?.path.join('.') })
}
