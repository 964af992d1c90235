import { randomBytes } from 'node:crypto'
import { getAddress, type Hex, isAddress, verifyMessage } from 'viem'
import { digest, newToken } from '../../account/secrets'
import type { Database } from '../../db'
import { ServiceError } from '../../errors'

const MESSAGE_MS = 5 * 60_000
const LOGIN_SECONDS = 86_400
/** The number of open messages for each address, since several screens may log in at once. */
const MESSAGES = 5

type Issued = { text: string; until: number }

/** Logs in users who sign a new message with the key of their address. */
export function logins(db: Database, origin: string) {
  db.exec(`
    create table if not exists exchange_logins (
      token text primary key, address text not null, until integer not null
    );
  `)
  const issued = new Map<string, Issued[]>()
  const open = (address: string) =>
    (issued.get(address) ?? []).filter(({ until }) => until > Date.now())

  function known(address: string): string {
    if (isAddress(address, { strict: false })) return address.toLowerCase()
    throw new ServiceError(400, 'invalid address', 'ADDRESS')
  }

  return {
    message(requested: string): string {
      const address = known(requested)
      const now = Date.now()
      const messages = open(address)
      // Anybody can request messages for any address. They must not replace the one that its owner is signing.
      const [latest] = messages.length < MESSAGES ? [] : messages
      if (latest) {
        latest.until = now + MESSAGE_MS
        return latest.text
      }
      // Wallets recognize this format, and warn if another site requests the signature.
      const text = [
        `${new URL(origin).host} wants you to sign in with your Ethereum account:`,
        getAddress(address),
        '',
        `URI: ${origin}`,
        'Version: 1',
        'Chain ID: 42161',
        `Nonce: ${randomBytes(16).toString('hex')}`,
        `Issued At: ${new Date(now).toISOString()}`,
      ].join('\n')
      // Keeps the addresses sorted by their last request.
      issued.delete(address)
      issued.set(address, [{ text, until: now + MESSAGE_MS }, ...messages])
      for (const [oldAddress, [latest]] of issued) {
        if (latest && latest.until >= now) break
        issued.delete(oldAddress)
      }
      return text
    },

    /** Opens a login. Each message is accepted once. */
    async verify(requested: string, signature: string) {
      const address = known(requested)
      for (const message of open(address)) {
        const isSigned = await verifyMessage({
          address: getAddress(address),
          message: message.text,
          signature: signature as Hex,
        }).catch(() => false)
        if (!isSigned || !open(address).includes(message)) continue
        issued.set(
          address,
          open(address).filter((other) => other !== message),
        )
        const token = newToken()
        const now = Date.now()
        db.run`delete from exchange_logins where until < ${now}`
        const until = now + LOGIN_SECONDS * 1000
        db.insert('exchange_logins', { token: digest(token), address, until })
        return { token, expiresIn: LOGIN_SECONDS }
      }
      throw new ServiceError(401, '签名校验失败,请重试', 'SIGNATURE')
    },

    /** Returns the address of a token, or fails with status 401. */
    addressOf(token = ''): string {
      const row = db.row<{ address: string }>`
        select address from exchange_logins
        where token = ${digest(token)} and until > ${Date.now()}`
      if (!row) throw new ServiceError(401, 'unauthorized', 'UNAUTHORIZED')
      return row.address
    },
  }
}
