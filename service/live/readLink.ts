/*
 * Checks a media URL and fetches the first bytes behind it, with the size of the whole file if the
 * server tells it. `readLink` does not check the URL it is given, so callers pass the text through
 * `readAddress` first. Each redirect target goes through that check again and starts a new
 * request, until an answer has content or the redirects run out.
 */
import http from 'node:http'
import https from 'node:https'
import { isIP } from 'node:net'
import { isPrivateAddress, publicLookup } from '../wallet/rpcDetect'
import { refuseKey } from './refuse'

/**
 * Applies to each request separately, so a read with three redirects can take about four times as
 * long.
 */
const TIMEOUT_MS = 10_000
const REDIRECTS = 3

const refuseMedia = (reason: string) => refuseKey(`live.media.err.${reason}`, 400)

export type Linked = {
  bytes: Buffer
  /** The size of the whole file, or null if the server does not know it. */
  size: number | null
}

/** Checks a URL. Private networks are refused, except for the service's own uploads. */
export function readAddress(text: string, isOwn: (address: string) => boolean): URL {
  if (text.length > 2000 || !URL.canParse(text)) throw refuseMedia('badUrl')
  const url = new URL(text)
  if (!/^https?:$/.test(url.protocol)) throw refuseMedia('badUrl')
  // The hostname of an IPv6 URL has brackets, which `isIP` does not accept: [::1] becomes ::1.
  const host = url.hostname.replace(/^\[|\]$/g, '')
  // Addresses written as numbers must be checked here, because Node does not call a lookup
  // function for them. Other names are left to the lookup in `sendRequest`.
  const isPrivate = host === 'localhost' || (isIP(host) && isPrivateAddress(host))
  if (url.username || (isPrivate && !isOwn(text))) throw refuseMedia('unsafeUrl')
  if (url.protocol !== 'https:' && !isOwn(text)) throw refuseMedia('httpsOnly')
  return url
}

/** Reads the first bytes behind a URL. */
export async function readLink(
  url: URL,
  { most: maxBytes, isOwn }: { most: number; isOwn: (address: string) => boolean },
  redirects = REDIRECTS,
): Promise<Linked> {
  const answer = await sendRequest(url, maxBytes, isOwn(url.href))
  if ('location' in answer) {
    if (!redirects || !URL.canParse(answer.location, url.href)) throw refuseMedia('unreachable')
    // A location may be relative, so it is resolved against the current URL.
    const next = new URL(answer.location, url)
    // The other server chose this target, so the exception for own uploads does not apply to it.
    return readLink(
      readAddress(next.href, () => false),
      { most: maxBytes, isOwn },
      redirects - 1,
    )
  }
  return answer
}

function sendRequest(
  url: URL,
  maxBytes: number,
  isOwn: boolean,
): Promise<Linked | { location: string }> {
  return new Promise((resolve, reject) => {
    const fail = () => reject(refuseMedia('unreachable'))
    const request = (url.protocol === 'https:' ? https : http).get(
      url,
      {
        headers: { range: `bytes=0-${maxBytes - 1}` },
        signal: AbortSignal.timeout(TIMEOUT_MS),
        ...(!isOwn && { lookup: publicLookup }),
      },
      (answer) => {
        const { statusCode = 0, headers } = answer
        if (statusCode >= 300 && statusCode < 400 && headers.location) {
          request.destroy()
          return resolve({ location: headers.location })
        }
        // A server that ignores the range answers 200 and may send the whole file, which is why
        // reading stops at maxBytes below.
        if (statusCode !== 200 && statusCode !== 206) {
          request.destroy()
          return fail()
        }
        // The range "bytes 0-999/50000" gives 50000. An unknown total, sent as "*", is not a
        // number and becomes null.
        const fileSize = headers['content-range']?.split('/')[1] ?? headers['content-length']
        const size = fileSize && /^\d+$/.test(fileSize) ? Number(fileSize) : null
        const parts: Buffer[] = []
        let read = 0
        // The last part can go past the limit: two parts of 600 bytes with a limit of 1000 are cut
        // to 1000.
        const done = () => resolve({ bytes: Buffer.concat(parts).subarray(0, maxBytes), size })
        answer.on('data', (part: Buffer) => {
          parts.push(part)
          read += part.length
          if (read < maxBytes) return
          // Resolves before the request is destroyed, because an error caused by that can no
          // longer change a settled promise.
          done()
          request.destroy()
        })
        answer.on('end', done)
        answer.on('error', fail)
      },
    )
    request.on('error', fail)
  })
}
