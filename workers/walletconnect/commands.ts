/*
 * Runs the WalletConnect commands on one open client at a time, which belongs to one account.
 * `resume` and `wcPair` name the account and open its client, closing that of another; the other
 * commands use whichever client is open. The variable `opened` is the shared state. It holds the
 * promise of the client rather than the client, so that commands arriving during the start wait
 * for the same one.
 */
import { type Commands, keystore } from '../host'
import type { Client } from './client'

/** Set at an account's first pairing. All other accounts don't load the client. */
const markOf = (userId: number) => `wc:${userId}:used`

export function walletConnectCommands() {
  let opened: { userId: number; client: Promise<Client> } | undefined

  async function close() {
    // Cleared before the wait, so that no command gets the client that is being closed. A failure
    // to open or close it is ignored.
    const before = opened
    opened = undefined
    await before?.client.then((client) => client.close()).catch(() => undefined)
  }

  /** Returns the account's client, and closes that of another account. */
  async function clientOf(userId: number): Promise<Client> {
    if (opened?.userId === userId) return opened.client
    // Not awaited here. Up to line's end `opened` is cleared and then set again without a pause,
    // so two calls at once for an account share one client.
    const closed = close()
    const client = import('./client').then(({ openClient }) => openClient(userId))
    opened = { userId, client }
    client.catch(() => {
      // Compared by promise, since another account's client may have taken the place by the time
      // this one fails.
      if (opened?.client === client) opened = undefined // the next command retries
    })
    // The new client is handed out only after the old one has closed.
    await closed
    return client
  }

  async function current(): Promise<Client> {
    if (!opened) throw new Error('连接请求已失效,请重新扫码')
    return opened.client
  }

  return {
    /** Reconnects the account's pairings, and disconnects those of other accounts. */
    async resume(userId: number): Promise<void> {
      if (opened?.userId === userId) return
      if (await keystore.get(markOf(userId))) await clientOf(userId)
      else await close()
    },

    commands: {
      async wcPair(args: {
        uri: string
        userId: number
        wallet: { id: number; addresses: Record<string, string> }
      }) {
        const client = await clientOf(args.userId)
        // Marked before the pairing, so that an account with a pairing is known to `resume` even
        // if the page stops in between.
        await keystore.set(markOf(args.userId), '1')
        return client.pair(args.uri, args.wallet)
      },
      async wcApprove(args: { proposalId: number; evmAddress: string }) {
        await (await current()).approve(args.proposalId, args.evmAddress)
        return null
      },
      async wcReject({ proposalId }: { proposalId: number }) {
        await (await current()).reject(proposalId)
        return null
      },
      async wcSessions() {
        // Having no client is no error here, unlike in the commands that use `current`.
        return opened ? (await opened.client).sessions() : []
      },
      async wcDisconnect({ topic }: { topic: string }) {
        await (await current()).disconnect(topic)
        return null
      },
    } satisfies Commands,
  }
}
