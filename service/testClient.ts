import { mkdtempSync, rmSync } from 'node:fs'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { StoredWallet, Tier } from './context'
import { createService } from './createService'

const freePort = () =>
  new Promise<number>((resolve) => {
    const probe = createServer().listen(0, '127.0.0.1', () => {
      const { port } = probe.address() as { port: number }
      probe.close(() => resolve(port))
    })
  })

// biome-ignore lint/suspicious/noExplicitAny: tests compare answers as they come
type Answer = { status: number; headers: Headers; body: any }

/** The whole service on a port and in a folder of its own. */
export async function startService(dataDir = mkdtempSync(join(tmpdir(), 'zelvian-'))) {
  const port = await freePort()
  const service = await createService({ port, dataDir, distDir: join(dataDir, 'dist') })
  await service.app.listen({ port, host: '127.0.0.1' })

  /** Short paths are below the account API. */
  async function call(
    method: string,
    path: string,
    { body, token, headers }: { body?: unknown; token?: string; headers?: HeadersInit } = {},
  ): Promise<Answer> {
    const full = /^\/(dev|api|chain|exchange)\//.test(path)
      ? path
      : `/api/consumer/v1/consumer${path}`
    const answer = await fetch(service.origin + full, {
      method,
      headers: {
        ...(body !== undefined && { 'content-type': 'application/json' }),
        ...(token && { authorization: `Bearer ${token}` }),
        ...headers,
      },
      body: body === undefined ? undefined : JSON.stringify(body),
    })
    const text = await answer.text()
    return { status: answer.status, headers: answer.headers, body: text && JSON.parse(text) }
  }

  return {
    service,
    call,
    /** Signs an address in without a code. */
    signIn(email: string, tier: Tier = 'passkey') {
      const { userId } = service.accounts.accountFor(email)
      const request = { headers: {} } as Parameters<typeof service.accounts.openSession>[1]
      return { userId, token: service.accounts.openSession(userId, request, tier) }
    },
    /** Stores a wallet that somebody else holds the keys of. */
    async addWallet(token: string, addresses: { family: string; address: string }[]) {
      const { body } = await call('POST', '/wallet/address/challenge', { token })
      const { challenge } = body
      const stored = await call('POST', '/wallet/private-key', {
        token,
        body: { addresses, challenge, proofs: [] },
      })
      return service.wallets.get(stored.body.walletId) as StoredWallet
    },
    /** The keys of all wallets so far are surely those of their users. */
    proveWallets: () => service.db.exec('update wallet_addresses set proven = 1'),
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
