import type { FastifyInstance } from 'fastify'

/** What a node answers to a call it refuses. */
export class RpcError extends Error {
  constructor(
    readonly code: number,
    message: string,
    readonly data?: unknown,
  ) {
    super(message)
  }
}

type RpcRequest = { id?: unknown; method?: string; params?: unknown }
export type RpcMethods = Record<string, (...params: never[]) => unknown>

/** Serves a table of methods as a JSON-RPC node. */
export function serveRpc(app: FastifyInstance, path: string, methods: RpcMethods) {
  async function answer(request: RpcRequest) {
    const { id = null, method = '', params = [] } = request ?? {}
    const head = { jsonrpc: '2.0', id }
    const run = Object.hasOwn(methods, method) ? methods[method] : undefined
    if (!run) return { ...head, error: { code: -32601, message: `Method not found: ${method}` } }
    try {
      const result = await run(...((Array.isArray(params) ? params : []) as never[]))
      return { ...head, result: result ?? null }
    } catch (error) {
      // Anything that is not a refusal comes from parameters of a wrong form.
      const { code = -32602, message, data } = error as Partial<RpcError>
      return { ...head, error: { code: typeof code === 'number' ? code : -32602, message, data } }
    }
  }

  app.post<{ Body: RpcRequest | RpcRequest[] }>(path, (request) =>
    Array.isArray(request.body) ? Promise.all(request.body.map(answer)) : answer(request.body),
  )
}
