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

/** What a handler gets from its request has the type that its route describes, or is not there. */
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

/** What a helper needs of a request to find out who asks, and for what. */
export type Asked<Params> = Pick<FastifyRequest, 'headers'> & { params: Params }

type Fields = z.ZodRawShape
type Part<Name extends string, Shape> = Shape extends Fields
  ? { [name in Name]: z.ZodObject<Shape> }
  : unknown

/**
 * Describes what a route takes: the parts of its path, its query and its body. Fields that it does
 * not name never reach the handler.
 */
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

/** An escaped zero character: the database would cut a text there. */
const ZERO = /(?<!\\)(?:\\\\)*\\u0000/

const MAX_LEVELS = 100

/** What lies in too many others can be read, but not written again. */
const isDeep = (sent: unknown, levels = 0): boolean =>
  typeof sent === 'object' &&
  sent !== null &&
  (levels > MAX_LEVELS || Object.values(sent).some((inner) => isDeep(inner, levels + 1)))

/** Lists, objects and their parts. Long requests hold long texts: pictures, scripts and keys. */
const MAX_PARTS = 100_000

/** What consists of millions of parts takes seconds to read, in which nobody else gets an answer. */
function hasTooManyParts(text: string): boolean {
  let parts = 0
  for (const mark of ',[{') {
    for (let at = text.indexOf(mark); at >= 0; at = text.indexOf(mark, at + 1)) {
      parts++
      if (parts > MAX_PARTS) return true
    }
  }
  return false
}

/** What somebody sent as JSON; many calls have nothing to say and are empty. */
export function parseJson(text: string): unknown {
  if (text.includes('\\u0000') && ZERO.test(text)) throw new SyntaxError('zero character')
  if (text.length > MAX_PARTS && hasTooManyParts(text)) throw new SyntaxError('too many parts')
  const sent = text ? JSON.parse(text) : undefined
  if (isDeep(sent)) throw new SyntaxError('too many levels')
  return sent
}

/** What a socket sent; null when it makes no sense. */
export function readFrame<Schema extends z.ZodType>(frame: Schema, text: unknown) {
  try {
    return frame.safeParse(parseJson(String(text))).data ?? null
  } catch {
    return null
  }
}

/** Takes whatever was sent away from a handler that did not ask for it. */
const nothing = z.unknown().transform(() => undefined)

/** Makes the app read every request by the description of its route. */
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
      throw new Error(`${method} ${url} does not describe the parts of its path`)
    }
    const hasBody = !/^(GET|HEAD|OPTIONS)/.test(String(method))
    route.schema = { querystring: nothing, ...(hasBody && { body: nothing }), ...route.schema }
    const { handler } = route
    if (hasBody) {
      // Where a handler has nothing to say, what was asked for is done.
      route.handler = async function (request, reply) {
        const answer = await handler.call(this, request, reply)
        return answer === undefined && !reply.sent ? { ok: true } : answer
      }
    }
  })

  app.setValidatorCompiler<z.ZodType>(({ schema }) => (sent) => {
    try {
      const { success, data, error } = schema.safeParse(sent ?? {})
      return success ? { value: data } : { error: refusal(error) }
    } catch (error) {
      if (error instanceof ServiceError) return { error } // a field with a sentence of its own
      throw error
    }
  })
}

function refusal({ issues: [issue] }: z.ZodError) {
  const isLong = issue?.code === 'too_big' && issue.origin === 'string'
  // The app checks what users enter. Other mismatches come from a version that is too old.
  const [message, code] = isLong ? ['内容过长', 'TOO_LONG'] : ['请更新 App 后重试', 'BAD_REQUEST']
  return new ServiceError(400, message, code, undefined, { field: issue?.path.join('.') })
}
