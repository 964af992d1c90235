import {
  type AiIntent,
  FAMILIES,
  type Failure,
  type Family,
  type ProviderRequest,
  type RequestingPage,
} from '../protocol'

const REPEAT_MS = 500
const MAX_REPEATS = 400
/** A page that asks without end and never says that answers arrived would keep the phone busy. */
const MAX_PENDING = 100

type Channel = {
  tab: string
  /** Runs a script in the tab's page, if it is of that origin. It may get lost, as while it loads. */
  inject(script: string, origin: string): void
  onRequest(page: RequestingPage, request: ProviderRequest): void
  onUserAgent(userAgent: string): void
}

type Message = Record<string, unknown>

type Answer = { script: string; timer: ReturnType<typeof setInterval> }

/** What one origin has in the tab: its page, the next one, or a frame inside of it. */
type Document = {
  mark: string
  pending: Map<string, Answer>
  forget(id: string): void
  page: RequestingPage
  end(): void
}

function parseMessage(text: string): Message | null {
  try {
    const message = JSON.parse(text)
    return message && typeof message === 'object' ? message : null
  } catch {
    return null // some script of the page talks to a host that we are not
  }
}

function requestIn(message: Message): ProviderRequest | null {
  const family = (Object.keys(FAMILIES) as Family[]).find(
    (one) => message[FAMILIES[one].flag] === true,
  )
  const { id, method, params, vxIntent } = message
  if (!family || typeof method !== 'string') return null
  if (typeof id !== 'number' && typeof id !== 'string') return null
  const intent = vxIntent && typeof vxIntent === 'object' ? (vxIntent as AiIntent) : null
  return { family, id, method, params, vxIntent: intent }
}

function answerScript({ family, id }: ProviderRequest, error: Failure | null, ...rest: unknown[]) {
  const failure = family === 'evm' ? error : error?.message
  const values = [id, failure, ...rest].map((value) => JSON.stringify(value ?? null))
  // A page that is loading anew has no wallet yet: the answer is repeated until it has.
  return `window.${FAMILIES[family].answer}?.(${values});true`
}

/**
 * What one tab's page and the app tell each other. An answer is repeated until the page has said that
 * it arrived, and it is given up when another page has taken the place of the one that asked.
 */
export function createPageChannel({ tab, inject, onRequest, onUserAgent }: Channel) {
  const documents = new Map<string, Document>()
  /** Of the page that shows. */
  let shown = ''
  /** Requests of others. The next page may ask before the platform tells of it; a frame gets no wallet. */
  let early: [RequestingPage, ProviderRequest][] = []

  function openDocument(origin: string, mark: string): Document {
    const pending: Document['pending'] = new Map()
    const gone = new AbortController()
    const forget = (id: string) => {
      clearInterval(pending.get(id)?.timer)
      pending.delete(id)
    }
    const document: Document = {
      mark,
      pending,
      forget,
      page: {
        origin,
        tab,
        gone: gone.signal,
        reply(request, error, result) {
          if (gone.signal.aborted) return
          const id = String(request.id)
          const script = answerScript(request, error, result, mark)
          forget(id)
          inject(script, origin)
          let repeats = 0
          const timer = setInterval(() => {
            repeats += 1
            if (repeats > MAX_REPEATS) clearInterval(timer)
            else inject(script, origin)
          }, REPEAT_MS)
          pending.set(id, { script, timer })
          const [oldest] = pending.keys()
          if (pending.size > MAX_PENDING && oldest !== undefined) forget(oldest)
        },
        inject(script) {
          if (!gone.signal.aborted) inject(script, origin)
        },
      },
      end() {
        documents.delete(origin)
        for (const { timer } of pending.values()) clearInterval(timer)
        gone.abort()
      },
    }
    documents.set(origin, document)
    return document
  }

  function documentOf(origin: string, mark: string): Document {
    const known = documents.get(origin)
    if (known?.mark === mark) return known
    known?.end()
    return openDocument(origin, mark)
  }

  return {
    /** The platform names the origin; a page could claim any. */
    receive(text: string, origin: string) {
      const message = parseMessage(text)
      if (!origin || typeof message?.page !== 'string') return
      const { page, pending, forget } = documentOf(origin, message.page)
      if ('__vxack' in message) return forget(String(message.__vxack))
      if ('__vxpoll' in message) {
        const answer = pending.get(String(message.__vxpoll))
        if (answer) inject(answer.script, origin)
        return
      }
      if (typeof message.__vxua === 'string') return onUserAgent(message.__vxua)
      const request = requestIn(message)
      if (!request) return
      if (origin === shown) onRequest(page, request)
      else if (early.length < MAX_PENDING) early.push([page, request])
    },
    /** The tab shows a page of this origin now. */
    moved(origin: string) {
      for (const [other, document] of [...documents]) if (other !== origin) document.end()
      shown = origin
      const own = early.filter(([page]) => page.origin === origin)
      early = []
      for (const [page, request] of own) onRequest(page, request)
    },
    /** After the app was away: pages do not run scripts meanwhile. */
    flush() {
      for (const [origin, { pending }] of documents) {
        for (const { script } of pending.values()) inject(script, origin)
      }
    },
    close() {
      for (const document of [...documents.values()]) document.end()
    },
  }
}
