/*
 * Gives a simulated phone its two network stacks, both built on Node's `fetch`. `reactNativeHttp`
 * answers through phone events and keeps each body in a map until the file reader collects it,
 * while `expoHttp` returns classes whose response is filled in by `start`. Both go through
 * `request`, so the offline state and the stalled path of the phone affect them alike.
 */
import { randomUUID } from 'node:crypto'
import type { NativePhone } from './NativePhone'

/** Sends a request. The response of a `stalledPath` stops after its headers, as on a weak connection. */
async function request(phone: NativePhone, url: string, init: RequestInit): Promise<Response> {
  if (!phone.isOnline) throw new Error('The phone is offline')
  const response = await fetch(url, init)
  // The stall is applied after the real `fetch`, so the server has already handled the request
  // although the phone never gets the full answer.
  if (!phone.stalledPath || !url.includes(phone.stalledPath)) return response
  const body = new ReadableStream({
    start(controller) {
      controller.enqueue(Buffer.from('{'))
      // The stream never closes by itself. Without this listener, a reader would wait forever even
      // after the request is aborted.
      init.signal?.addEventListener('abort', () => controller.error(new Error('aborted')))
    },
  })
  return new Response(body, response)
}

type Callback = (requestId: number) => void
type Body = { string?: string }
type IosQuery = { method: string; url: string; headers: Record<string, string>; data: Body }

/** The native modules behind React Native's own `fetch`. */
export function reactNativeHttp(phone: NativePhone) {
  const requests = new Map<number, AbortController>()
  const blobs = new Map<string, string>()

  async function send(id: number, url: string, init: RequestInit) {
    const abort = new AbortController()
    requests.set(id, abort)
    phone.onEnd(() => abort.abort())
    // Once aborted, a request emits nothing more, not even the error that the abort itself raises
    // in `send`.
    const emit = (event: string, ...values: unknown[]) =>
      abort.signal.aborted || phone.emit(event, [id, ...values])
    try {
      const response = await request(phone, url, { ...init, signal: abort.signal })
      const headers = Object.fromEntries(response.headers)
      emit('didReceiveNetworkResponse', response.status, headers, response.url)
      const [blobId, text] = [randomUUID(), await response.text()]
      // Stored before the event that announces the blob, because the app may ask for the text as
      // soon as it knows the ID.
      blobs.set(blobId, text)
      emit('didReceiveNetworkData', { blobId, offset: 0, size: text.length, type: '' })
      emit('didCompleteNetworkResponse', null, false)
    } catch (error) {
      emit('didCompleteNetworkResponse', String(error), false)
    }
  }

  let lastId = 0
  const sendOnIos = ({ method, url, headers, data }: IosQuery, onSent: Callback) => {
    lastId += 1
    // On iOS the native side assigns the ID, so the app must learn it before the first event that
    // carries it.
    onSent(lastId)
    void send(lastId, url, { method, headers, body: data?.string })
  }
  // On Android the app brings its own ID, and the headers arrive as pairs instead of an object.
  const sendOnAndroid = (
    method: string,
    url: string,
    id: number,
    headers: [string, string][],
    data?: Body,
  ) => void send(id, url, { method, headers: Object.fromEntries(headers), body: data?.string })

  return {
    Networking: {
      sendRequest: phone.os === 'ios' ? sendOnIos : sendOnAndroid,
      abortRequest: (id: number) => requests.get(id)?.abort(),
    },
    FileReaderModule: {
      async readAsText({ blobId }: { blobId: string }) {
        const text = blobs.get(blobId) ?? ''
        // A blob can be read once. A second read of the same ID gives an empty string.
        blobs.delete(blobId)
        return text
      },
    },
  }
}

/**
 * The native half of Expo's `fetch`, which the app must not use: if a connection breaks off, iOS never
 * completes the reading, and Android returns what has arrived.
 */
export function expoHttp(phone: NativePhone, SharedObject: new () => object) {
  class NativeResponse extends SharedObject {
    answer?: Response
    get status() {
      return this.answer?.status
    }
    get _rawHeaders() {
      return [...(this.answer?.headers ?? [])]
    }
    /**
     * A broken body never settles on iOS. On Android it resolves to `{`, the same piece that
     * `request` delivers before it stalls.
     */
    text = () => this.answer?.text().catch(() => (phone.os === 'ios' ? new Promise(() => {}) : '{'))
  }
  class NativeRequest extends SharedObject {
    private readonly abort = new AbortController()
    constructor(private readonly response: NativeResponse) {
      super()
    }
    async start(url: string, init: RequestInit, body?: Uint8Array) {
      const { signal } = this.abort
      this.response.answer = await request(phone, url, {
        ...init,
        body: body && Buffer.from(body),
        signal,
      }).catch((error) => {
        throw signal.aborted ? new Error('Fetch request has been canceled') : error
      })
    }
    cancel = () => this.abort.abort()
  }
  return { NativeRequest, NativeResponse }
}
