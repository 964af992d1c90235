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
/** Limits the memory for pages that never confirm a response. */
const MAX_PENDING = 100

type Channel = {
  tab: string
  /** Runs a script if the tab shows a page of this origin. May fail silently while the page loads. */
  inject(script: string, origin: string): void
  onRequest(page: RequestingPage, request: ProviderRequest): void
  onUserAgent(userAgent: string): void
}

type Message = Record<string, unknown>

type PendingResponse = { script: string; timer: ReturnType<typeof setInterval> }

/** A document that has sent messages: the displayed page, the next one, or a frame. */
type Document = {
  documentId: string
  pending: Map<string, PendingResponse>
  removeResponse(id: string): void
  page: RequestingPage
  close(): void
}

function parseMessage(text: string): Message | null {
  try {
    const message = JSON.parse(text)
    return message && typeof message === 'object' ? message : null
  } catch {
    return null // a script of the page may post other texts
  }
}

function requestIn(message: Message): ProviderRequest | null {
  const family = (Object.keys(FAMILIES) as Family[]).find(
    (key) => message[FAMILIES[key].flag] === true,
  )
  const { id, method, params, vxIntent } = message
  if (!family || typeof method !== 'string') return null
  if (typeof id !== 'number' && typeof id !== 'string') return null
  const intent = vxIntent && typeof vxIntent === 'object' ? (vxIntent as AiIntent) : null
  return { family, id, method, params, vxIntent: intent }
}

function responseScript(
  { family, id }: ProviderRequest,
  error: Failure | null,
  ...rest: unknown[]
) {
  const failure = family === 'evm' ? error : error?.message
  const values = [id, failure, ...rest].map((value) => JSON.stringify(value ?? null))
  // The callback is missing while the page loads. The response is repeated until it exists.
  return `window.${FAMILIES[family].callback}?.(${values});true`
}

/**
 * Connects the page of a tab with the app. Responses are repeated until the page confirms them, or
 * until the tab shows another page.
 */
export function createPageChannel({ tab, inject, onRequest, onUserAgent }: Channel) {
  const documents = new Map<string, Document>()
  /** Origin of the displayed page. */
  let displayedOrigin = ''
  /**
   * Requests of other origins. The next page may send one before the platform reports the navigation.
   * Requests of frames are dropped.
   */
  let earlyRequests: [RequestingPage, ProviderRequest][] = []

  function openDocument(origin: string, documentId: string): Document {
    const pending: Document['pending'] = new Map()
    const closed = new AbortController()
    const removeResponse = (id: string) => {
      clearInterval(pending.get(id)?.timer)
      pending.delete(id)
    }
    const document: Document = {
      documentId,
      pending,
      removeResponse,
      page: {
        origin,
        tab,
        signal: closed.signal,
        reply(request, error, result) {
          if (closed.signal.aborted) return
          const id = String(request.id)
          const script = responseScript(request, error, result, documentId)
          removeResponse(id)
          inject(script, origin)
          let repeats = 0
          const timer = setInterval(() => {
            repeats += 1
            if (repeats > MAX_REPEATS) clearInterval(timer)
            else inject(script, origin)
          }, REPEAT_MS)
          pending.set(id, { script, timer })
          const [oldest] = pending.keys()
          if (pending.size > MAX_PENDING && oldest !== undefined) removeResponse(oldest)
        },
        inject(script) {
          if (!closed.signal.aborted) inject(script, origin)
        },
      },
      close() {
        documents.delete(origin)
        for (const { timer } of pending.values()) clearInterval(timer)
        closed.abort()
      },
    }
    documents.set(origin, document)
    return document
  }

  function documentOf(origin: string, documentId: string): Document {
    const known = documents.get(origin)
    if (known?.documentId === documentId) return known
    known?.close()
    return openDocument(origin, documentId)
  }

  return {
    /** Takes the origin from the platform, because a page could claim any. */
    receive(text: string, origin: string) {
      const message = parseMessage(text)
      if (!origin || typeof message?.page !== 'string') return
      const { page, pending, removeResponse } = documentOf(origin, message.page)
      if ('__vxack' in message) return removeResponse(String(message.__vxack))
      if ('__vxpoll' in message) {
        const answer = pending.get(String(message.__vxpoll))
        if (answer) inject(answer.script, origin)
        return
      }
      if (typeof message.__vxua === 'string') return onUserAgent(message.__vxua)
      const request = requestIn(message)
      if (!request) return
      if (origin === displayedOrigin) onRequest(page, request)
      else if (earlyRequests.length < MAX_PENDING) earlyRequests.push([page, request])
    },
    /** Called when the tab shows a page of this origin. */
    onNavigate(origin: string) {
      for (const [other, document] of [...documents]) if (other !== origin) document.close()
      displayedOrigin = origin
      const requests = earlyRequests.filter(([page]) => page.origin === origin)
      earlyRequests = []
      for (const [page, request] of requests) onRequest(page, request)
    },
    /** Called when the app returns to the foreground, because hidden pages don't run scripts. */
    flush() {
      for (const [origin, { pending }] of documents) {
        for (const { script } of pending.values()) inject(script, origin)
      }
    },
    close() {
      for (const document of [...documents.values()]) document.close()
    },
  }
}
