import { z } from 'zod'
import { list, text } from '../fields'
import type { App } from '../requests'

/** An error response of a JSON-RPC node. */
export class RpcError extends Error {
  constructor(
    readonly code: number,
    message: string,
    readonly data?: unknown,
  ) {
    super(message)
  }
}

const call = z.object({
  id: z.union([z.number(), z.string()]).nullish(),
  method: text(),
  params: z.union([z.array(z.unknown()), z.record(z.string(), z.unknown())]).nullish(),
})
export type RpcRequest = z.output<typeof call>
/** A single JSON-RPC call or a batch. */
export const rpcCalls = z.union([call, list(call)])

/** Limits the response to a batch: a few short calls could request gigabytes. */
const MAX_BATCH_CHARS = 4 * 1024 * 1024

/**
 * Answers a single call, or those of a batch one after the other until their responses are too
 * long.
 */
export async function answerCalls(
  calls: z.output<typeof rpcCalls>,
  answer: (call: RpcRequest) => Promise<object>,
): Promise<string> {
  if (!Array.isArray(calls)) return JSON.stringify(await answer(calls))
  const texts: string[] = []
  let length = 0
  for (const call of calls) {
    const error = { code: -32005, message: 'response too large' }
    const text = JSON.stringify(
      length > MAX_BATCH_CHARS ? { jsonrpc: '2.0', id: call.id, error } : await answer(call),
    )
    length += text.length
    texts.push(text)
  }
  return `[${texts}]`
}

/** Maximum length of a list parameter. Longer ones would block other requests for too long. */
const MAX_LIST_LENGTH = 256

type RpcMethods = Record<string, (...params: never[]) => unknown>

/** Serves a table of methods as a JSON-RPC node. */
export function serveRpc(app: App, path: string, methods: RpcMethods) {
  async function answer({ id = null, method, params }: RpcRequest) {
    const head = { jsonrpc: '2.0', id }
    const run = Object.hasOwn(methods, method) ? methods[method] : undefined
    if (!run) return { ...head, error: { code: -32601, message: `Method not found: ${method}` } }
    try {
      // Omitted parameters arrive as null.
      const args = (Array.isArray(params) ? params : []).map((arg) => arg ?? undefined)
      if (args.some((arg) => Array.isArray(arg) && arg.length > MAX_LIST_LENGTH)) {
        throw new RpcError(-32602, 'too many inputs')
      }
      const result = await run(...(args as never[]))
      return { ...head, result: result ?? null }
    } catch (error) {
      // Other errors are caused by malformed parameters.
      const { code = -32602, message, data } = error as Partial<RpcError>
      return { ...head, error: { code: typeof code === 'number' ? code : -32602, message, data } }
    }
  }

  app.post(path, { schema: { body: rpcCalls } }, async ({ body }, reply) =>
    reply.type('application/json').send(await answerCalls(body, answer)),
  )
}
