import {
  type AiIntent,
  FAMILY_FLAGS,
  type Family,
  type ProviderRequest,
  type RequestingPage,
} from '../protocol'
import { siteTag } from '../siteTag'

const REPEAT_MS = 500
const MAX_REPEATS = 400

/** The page's globals that take an answer. */
const ANSWER_NAMES: Record<Family, string> = {
  evm: '__vxResolve',
  sol: '__vxSolResolve',
  sui: '__vxSuiResolve',
  trx: '__vxTrxResolve',
  btc: '__vxBtcResolve',
}

type Channel = {
  /** Fixed into the page's script, and known to nobody else. */
  viewSecret: string
  /** Runs a script in the tab's page. It may get lost, as while the page is busy loading. */
  inject(script: string): void
  onRequest(page: RequestingPage, request: ProviderRequest): void
  onUserAgent(userAgent: string): void
}

type Message = Record<string, unknown>

function parseMessage(text: string): Message | null {
  try {
    const message = JSON.parse(text)
    return message && typeof message === 'object' ? message : null
  } catch {
    return null // some script of the page talks to a host that we are not
  }
}

function requestIn(message: Message): ProviderRequest | null {
  const family = (Object.keys(FAMILY_FLAGS) as Family[]).find(
    (one) => message[FAMILY_FLAGS[one]] === true,
  )
  const { id, method, params, vxIntent } = message
  if (!family || typeof method !== 'string') return null
  if (typeof id !== 'number' && typeof id !== 'string') return null
  const intent = vxIntent && typeof vxIntent === 'object' ? (vxIntent as AiIntent) : null
  return { family, id, method, params, vxIntent: intent }
}

function answerScript({ family, id }: ProviderRequest, error: string | null, ...rest: unknown[]) {
  const failure = error ? (family === 'evm' ? { message: error } : error) : null
  const values = [id, failure, ...rest].map((value) => JSON.stringify(value ?? null))
  // A page that is loading anew has no wallet yet: the answer is repeated until it has.
  return `window.${ANSWER_NAMES[family]}?.(${values});true`
}

/**
 * What one tab's page and the app tell each other. An answer is repeated until the page has said that
 * it arrived, and it is given up when another page has taken the place of the one that asked.
 */
export function createPageChannel({ viewSecret, inject, onRequest, onUserAgent }: Channel) {
  /** The mark of the document that spoke last. */
  let current = ''
  const pending = new Map<string, { script: string; timer: ReturnType<typeof setInterval> }>()

  function forget(id: string) {
    clearInterval(pending.get(id)?.timer)
    pending.delete(id)
  }

  function forgetAll() {
    for (const id of [...pending.keys()]) forget(id)
  }

  function repeat(id: string, script: string) {
    forget(id)
    inject(script)
    let repeats = 0
    const timer = setInterval(() => {
      repeats += 1
      if (repeats > MAX_REPEATS) clearInterval(timer)
      else inject(script)
    }, REPEAT_MS)
    pending.set(id, { script, timer })
  }

  /** The document that spoke last. */
  function currentPage(): RequestingPage {
    const mark = current
    const [origin = ''] = mark.split(' ')
    return {
      origin,
      reply(request, error, result) {
        if (mark !== current) return
        repeat(String(request.id), answerScript(request, error, result, mark))
      },
      inject(script) {
        // Another site may take this one's place before the script arrives.
        if (mark !== current) return
        inject(`if(location.origin===${JSON.stringify(origin)}){${script}}true`)
      },
    }
  }

  return {
    receive(text: string) {
      const message = parseMessage(text)
      if (!message) return
      if (message.page !== current) {
        const [origin = '', tag] = String(message.page).split(' ')
        if (tag !== siteTag(viewSecret, origin)) return
        forgetAll()
        current = String(message.page)
      }
      if ('__vxack' in message) return forget(String(message.__vxack))
      if ('__vxpoll' in message) {
        const answer = pending.get(String(message.__vxpoll))
        if (answer) inject(answer.script)
        return
      }
      if (typeof message.__vxua === 'string') return onUserAgent(message.__vxua)
      const request = requestIn(message)
      if (request) onRequest(currentPage(), request)
    },
    /** After the app was away: pages do not run scripts meanwhile. */
    flush() {
      for (const { script } of pending.values()) inject(script)
    },
    close() {
      forgetAll()
      current = ''
    },
  }
}
