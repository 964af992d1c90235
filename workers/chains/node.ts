/** No usable answer came. What was sent may have arrived all the same. */
export class NoAnswerError extends Error {
  override name = 'NoAnswerError'
  constructor() {
    super('连不上区块链节点,请稍后重试')
  }
}

/** The node understood and declined, in its own words. */
export class NodeRefusedError extends Error {
  override name = 'NodeRefusedError'
}

async function ask(url: string, init?: RequestInit): Promise<string> {
  let response: Response
  let text: string
  try {
    response = await fetch(url, { signal: AbortSignal.timeout(20_000), ...init })
    text = await response.text()
  } catch {
    throw new NoAnswerError()
  }
  if (response.ok) return text
  // A node that is too busy to look at a request has said nothing about it.
  if (response.status >= 500 || [408, 429].includes(response.status) || !text) {
    throw new NoAnswerError()
  }
  throw new NodeRefusedError(reasonIn(text))
}

/** Nodes explain themselves in plain text or in JSON of one form or another. */
function reasonIn(text: string): string {
  try {
    const { error, message } = JSON.parse(text)
    return error?.message ?? message ?? text
  } catch {
    return text
  }
}

function parse<Answer>(text: string): Answer {
  try {
    return JSON.parse(text)
  } catch {
    throw new NoAnswerError()
  }
}

export const getText = (url: string) => ask(url)
export const getJson = async <Answer>(url: string) => parse<Answer>(await ask(url))
export const postText = (url: string, body: string) => ask(url, { method: 'POST', body })

export async function postJson<Answer>(url: string, body: unknown): Promise<Answer> {
  const headers = { 'content-type': 'application/json' }
  return parse(await ask(url, { method: 'POST', headers, body: JSON.stringify(body) }))
}

/** One JSON-RPC call. */
export async function rpc<Answer>(url: string, method: string, params: unknown[]): Promise<Answer> {
  const answer = await postJson<{ result?: Answer; error?: { message?: string } }>(url, {
    jsonrpc: '2.0',
    id: 1,
    method,
    params,
  })
  if (answer.error) throw new NodeRefusedError(answer.error.message || `${method} failed`)
  return answer.result as Answer
}

const PAUSES_MS = [300, 1500]

/** Asks again when no answer comes: a short gap in the line says nothing about what was asked. */
export async function patiently<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  for (const pause of PAUSES_MS) {
    try {
      return await ask()
    } catch (error) {
      if (!(error instanceof NoAnswerError)) throw error
      await new Promise((resolve) => setTimeout(resolve, pause))
    }
  }
  return ask()
}
