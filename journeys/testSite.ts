/*
 * Runs a local web server that plays a third-party site for the tests. Pages get a storage
 * replacement and the wallet script put into their head, other files are sent as they are, and
 * requests under /chain/ go on to the service. The caller gets the address and has to close the
 * server.
 */
import { readFile } from 'node:fs/promises'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import { extname, join } from 'node:path'
import { text } from 'node:stream/consumers'

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
}

/**
 * Serves a third-party site from a folder, with the wallet provider that pages get on phones.
 * Forwards requests under /chain to the nodes of the local chains.
 */
export async function openTestSite(folder: string, serviceOrigin: string) {
  // Browsers deny storage to third-party frames in private windows, phones don't.
  const storage = `<script>
    for (const name of ['localStorage', 'sessionStorage']) {
      const items = new Map()
      Object.defineProperty(window, name, { value: {
        getItem: (key) => items.get(key) ?? null,
        setItem: (key, value) => void items.set(key, String(value)),
        removeItem: (key) => void items.delete(key),
      } })
    }
  </script>`
  const wallet = `${storage}<script src="${serviceOrigin.replace('localhost', '127.0.0.1')}/dapps/wallet.js"></script>`
  const server = createServer(async (request, response) => {
    // The base only completes the relative URL. Using the pathname drops a query, so /app.js?v=1
    // reads app.js.
    const { pathname } = new URL(request.url ?? '/', 'http://site')
    if (pathname.startsWith('/chain/'))
      return forwardToNode(serviceOrigin + request.url, request, response)
    const name = pathname === '/' ? 'index.html' : pathname.slice(1)
    try {
      const content = await readFile(join(folder, name))
      response.setHeader('content-type', TYPES[extname(name)] ?? 'application/octet-stream')
      const isPage = extname(name) === '.html'
      // Puts the scripts before those of the page. A page without a literal <head> tag is sent
      // unchanged.
      response.end(isPage ? String(content).replace('<head>', `<head>${wallet}`) : content)
    } catch {
      response.writeHead(404).end()
    }
  })
  // Port 0 lets the system choose a free one, which is known only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const address = server.address()
  const port = typeof address === 'object' && address ? address.port : 0
  return { url: `http://127.0.0.1:${port}/`, close: () => server.close() }
}

async function forwardToNode(
  url: string,
  request: IncomingMessage,
  clientResponse: ServerResponse,
) {
  const headers = { 'content-type': 'application/json' }
  const { method } = request
  // Reads a body only for POST, because fetch rejects one on GET requests. The node's status is
  // passed on, but of the headers just the content type.
  const body = method === 'POST' ? await text(request) : undefined
  const response = await fetch(url, { method, headers, body })
  clientResponse.writeHead(response.status, headers).end(await response.text())
}
