/*
 * Runs the complete service on a free local port with a data folder of its own and returns helpers
 * that drive it, partly over HTTP and partly by calling its objects directly. The port is found
 * first, then the service is built and made to listen, so callers can send requests as soon as the
 * promise resolves. The helpers share that one running instance until `restart` or `end` closes
 * it.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { StoredWallet, Tier } from './context'
import { createService } from './createService'

/**
 * Port 0 makes the system pick an unused port. The number is passed on only after the probe has
 * closed, because the service couldn't bind a port that is still taken.
 */
const freePort = () =>
  new Promise<number>((resolve) => {
    const probe = createServer().listen(0, '127.0.0.1', () => {
      const { port } = probe.address() as { port: number }
      probe.close(() => resolve(port))
    })
  })

// biome-ignore lint/suspicious/noExplicitAny: tests compare responses of any type
type Answer = { status: number; headers: Headers; body: any }

/** Starts the whole service with its own port and folder. */
export async function startService(dataDir = mkdtempSync(join(tmpdir(), 'zelvian-'))) {
  const port = await freePort()
  const service = await createService({ port, dataDir, distDir: join(dataDir, 'dist') })
  await service.app.listen({ port, host: '127.0.0.1' })

  /** Paths without a prefix belong to the account API. */
  async function call(
    method: string,
    path: string,
    { body, token, headers }: { body?: unknown; token?: string; headers?: HeadersInit } = {},
  ): Promise<Answer> {
    // `/wallet/list` becomes `/api/consumer/v1/consumer/wallet/list`, while `/exchange/v1/config`
    // is sent unchanged.
    const fullPath = /^\/(dev|api|chain|exchange)\//.test(path)
      ? path
      : `/api/consumer/v1/consumer${path}`
    const response = await fetch(service.origin + fullPath, {
      method,
      headers: {
        ...(body !== undefined && { 'content-type': 'application/json' }),
        ...(token && { authorization: `Bearer ${token}` }),
        ...headers,
      },
      body: body === undefined ? undefined : JSON.stringify(body),
    })
    const text = await response.text()
    // An empty response stays an empty string, since `JSON.parse` would throw on it.
    return { status: response.status, headers: response.headers, body: text && JSON.parse(text) }
  }

  return {
    service,
    call,
    /** Signs a user in without a code. */
    signIn(email: string, tier: Tier = 'passkey') {
      const { userId } = service.accounts.accountFor(email)
      const request = { headers: {} } as Parameters<typeof service.accounts.openSession>[1]
      return { userId, token: service.accounts.openSession(userId, request, tier) }
    },
    /** Adds a wallet whose keys are elsewhere. */
    async addWallet(token: string, addresses: { family: string; address: string }[]) {
      const { body } = await call('POST', '/wallet/address/challenge', { token })
      const { challenge } = body
      const stored = await call('POST', '/wallet/private-key', {
        token,
        body: { addresses, challenge, proofs: [] },
      })
      return service.wallets.get(stored.body.walletId) as StoredWallet
    },
    /** Marks the addresses of all existing wallets as proven. */
    proveWallets: () => service.db.exec('update wallet_addresses set proven = 1'),
    // The folder is kept, so the data survives, but the port changes. Callers must go on with the
    // returned object.
    async restart() {
      await service.app.close()
      return startService(dataDir)
    },
    async end() {
      await service.app.close()
      rmSync(dataDir, { recursive: true })
    },
  }
}

export type TestService = Awaited<ReturnType<typeof startService>>
