/*
 * Runs the local chains behind a real HTTP server, so that tests can call them by URL, read
 * balances and wait for transactions. One data directory belongs to a running instance. `restart`
 * and `crash` stop that instance and return a new one, which replaces the old object together with
 * its URL and database.
 */
import { cpSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import fastify from 'fastify'
import { wait } from '../../src/platform/durations'
import type { Service, StoredWallet } from '../context'
import { openDatabase } from '../db'
import { type App, validateRequests } from '../requests'
import { chains } from './chains'

/** Starts the chains for tests, with their own database and port. `restart` keeps the data. */
export async function testChains(dataDir = mkdtempSync(join(tmpdir(), 'chains-'))) {
  const app: App = fastify()
  validateRequests(app)
  const db = openDatabase(dataDir)
  const service = { app, db, dataDir } as unknown as Service
  const part = chains(service)
  const url = await app.listen({ port: 0, host: '127.0.0.1' })

  // The database closes last, because requests and pending confirmations can still use it until
  // the server and the chains have stopped.
  async function stop() {
    await app.close()
    await part.close()
    db.close()
  }
  return {
    ...part,
    db,
    url,
    async amount(address: string, chain: string, symbol: string) {
      const held = await part.holdings(walletOf(address))
      return (
        held.find((holding) => holding.chain === chain && holding.symbol === symbol)?.amount ?? '0'
      )
    },
    /** Waits until a transaction is final. */
    async settled(chain: string, hash: string) {
      // Asks again every 50 ms without a limit, so a transaction that stays pending keeps this
      // loop running.
      for (;;) {
        const { status } = await part.status(chain, hash)
        if (status !== 'pending') return { status }
        await wait(50)
      }
    },
    async restart() {
      await stop()
      return testChains(dataDir)
    },
    /** Restarts with a copy of the data from this moment, like after a crash. */
    async crash() {
      // Copying before the stop keeps out whatever an orderly shutdown would still write. SQLite
      // can rebuild the `-shm` index from its write-ahead log, so the copy does without it.
      const found = mkdtempSync(join(tmpdir(), 'chains-'))
      cpSync(dataDir, found, { recursive: true, filter: (file) => !file.endsWith('-shm') })
      await stop()
      rmSync(dataDir, { recursive: true })
      return testChains(found)
    },
    async end() {
      await stop()
      rmSync(dataDir, { recursive: true })
    },
  }
}

export const walletOf = (...addresses: string[]): StoredWallet => ({
  id: 1,
  userId: 1,
  label: '',
  scheme: 'privatekey',
  hdIndex: 0,
  addresses: {},
  addressList: addresses.map((address) => ({ family: '', address })),
})
