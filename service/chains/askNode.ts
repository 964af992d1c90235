import type { Service } from '../context'

/** Calls one of the local nodes like a wallet does, but without a network request. */
export async function askNode<Answer>(
  { app, origin }: Pick<Service, 'app' | 'origin'>,
  path: string,
  payload: object,
): Promise<Answer> {
  const answer = await app.inject({
    method: 'POST',
    url: `/chain/${path}`,
    headers: { host: new URL(origin).host },
    payload,
  })
  if (answer.statusCode !== 200)
    throw new Error(`/chain/${path} returned HTTP ${answer.statusCode}`)
  return answer.json<Answer>()
}

/** Makes one JSON-RPC call. Throws the node's error message. */
export async function callNode<Result>(
  service: Pick<Service, 'app' | 'origin'>,
  path: string,
  method: string,
  params?: unknown,
): Promise<Result> {
  const { result, error } = await askNode<{ result?: Result; error?: { message: string } }>(
    service,
    path,
    { jsonrpc: '2.0', id: 1, method, params },
  )
  if (error) throw new Error(error.message)
  return result as Result
}
