import type { Service } from '../context'

/** Asks one of the local nodes at the address that wallets use, without the way round the network. */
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
  if (answer.statusCode !== 200) throw new Error(`${path} answered ${answer.statusCode}`)
  return answer.json<Answer>()
}

/** One JSON-RPC call; fails with what the node says when it refuses. */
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
