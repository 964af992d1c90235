/*
 * Writes chats, token holdings and transactions straight into the service's tables for an existing
 * user, bypassing its API. The bulk of the rows go in through one database transaction built from
 * three helpers, one per kind of data. Afterwards it adds a session for the friend of the last
 * chat and returns that token with the chat's ID, so the caller can send messages to the user.
 */
import { digest } from '../../service/account/secrets'
import type { Database } from '../../service/db'
import { listedTokens } from '../../service/wallet/tokens'
import { HOUR } from '../../src/platform/durations'

const CHATS = 500
const HOLDINGS = 60
const TRANSACTIONS = 5_000
/** The two longest chats have this many messages. */
const LONG_CHAT = 5_000
const SHORT_CHAT = 3

/** IDs that no account of a new service has. */
const FIRST_FRIEND = 1_000_000
const STRANGER = '0x8617E340B3D01FA5F11F306F4090FD50E238070D'
const ETHEREUM = 'ETH'

/** Fills the service's database with the data of an account after years of use. */
export function fillAccount(
  db: Pick<Database, 'prepare' | 'transaction'>,
  userId: number,
  evmAddress: string,
) {
  const now = Date.now()
  const ago = (minutes: number) => new Date(now - minutes * 60_000).toISOString()

  const user = db.prepare('insert into users (id, email, created_at) values (?, ?, ?)')
  const profile = db.prepare(
    'insert into profiles (user_id, handle, display_name) values (?, ?, ?)',
  )
  const conversation = db.prepare(
    `insert into conversations (type, pair, lastSeq, lastAt) values ('single', ?, ?, ?)`,
  )
  const member = db.prepare('insert into members (convId, userId, readSeq) values (?, ?, ?)')
  const message = db.prepare(
    `insert into messages (convId, seq, senderId, type, body, clientMsgId, createdAt)
     values (?, ?, ?, 'text', ?, '', ?)`,
  )
  // After the loop this holds the chat of the highest index, whose friend gets the session below.
  let lastChat = 0
  function addChat(index: number) {
    const friend = FIRST_FRIEND + index
    user.run(friend, `friend${index}@example.com`, ago(0))
    profile.run(friend, `friend${index}`, `Friend ${index}`)
    const length = index < 2 ? LONG_CHAT : SHORT_CHAT
    // The last sequence number and time must agree with the newest message inserted below:
    // sequence number `length`, sent `index` minutes ago.
    const { lastInsertRowid } = conversation.run(`${userId}:${friend}`, length, ago(index))
    const convId = Number(lastInsertRowid)
    lastChat = convId
    // Every tenth chat, starting with index 0, stays unread from its first message; in the others
    // the user has read up to the end.
    member.run(convId, userId, index % 10 ? length : 0)
    member.run(convId, friend, length)
    for (let seq = 1; seq <= length; seq += 1) {
      const sender = seq % 2 ? friend : userId
      // Messages are a minute apart and end at the chat's own time. In chat 2 with three messages,
      // they are 4, 3 and 2 minutes old.
      message.run(convId, seq, sender, `Message ${seq} of chat ${index}`, ago(index + length - seq))
    }
  }

  const holding = db.prepare('insert or replace into chain_holdings values (?, ?, ?, ?)')
  function addHolding({ chain, address, decimals }: (typeof listedTokens)[number]) {
    const token = address === 'NATIVE' ? '' : address
    // Amounts are whole numbers in the token's smallest unit, so this is 12 tokens: with 6
    // decimals, 12000000. A string keeps it exact for 18 decimals, too.
    holding.run(chain, evmAddress, token, `12${'0'.repeat(decimals)}`)
  }

  const transaction = db.prepare(
    `insert into chain_transactions (chain, hash, status, height, at) values (?, ?, 'confirmed', 1, ?)`,
  )
  const transfer = db.prepare(`insert into chain_legs values (?, ?, 0, ?, ?, '', ?, 0)`)
  const history = db.prepare('insert into chain_histories values (?, ?, ?, ?)')
  function addTransaction(index: number) {
    // Padding to 64 hex digits gives a hash of the usual length, and the index keeps it unique:
    // 255 ends in ff after 62 zeros.
    const hash = `0x${index.toString(16).padStart(64, '0')}`
    // One transaction per hour into the past, so 5000 of them span about 208 days. Unlike the
    // chats, these rows store milliseconds, not ISO text.
    const at = now - index * HOUR
    const sides = index % 2 ? [evmAddress, STRANGER] : [STRANGER, evmAddress]
    transaction.run(ETHEREUM, hash, at)
    transfer.run(ETHEREUM, hash, ...(sides as [string, string]), `${index + 1}000000000000`)
    // Both addresses get a history row for the same transfer.
    for (const side of sides) history.run(ETHEREUM, hash, side, at)
  }

  // One transaction avoids a commit for each of the many thousands of rows, and an error leaves
  // none of them behind.
  db.transaction(() => {
    // Profiles only count proven addresses.
    db.prepare('update wallet_addresses set proven = 1 where address = ?').run(evmAddress)
    for (let index = 0; index < CHATS; index += 1) addChat(index)
    // Holdings are stored under the EVM address, so tokens of chains with other address formats
    // are left out.
    const tokens = listedTokens.filter(({ chain }) => !['BTC', 'SOL', 'TRX', 'SUI'].includes(chain))
    tokens.slice(0, HOLDINGS).forEach(addHolding)
    for (let index = 0; index < TRANSACTIONS; index += 1) addTransaction(index)
  })()

  // Signs in one of the friends, so that they can send messages.
  const token = 'bench'
  // The table holds only the token's digest, while the caller gets the token itself. The user is
  // friend 499, the partner in the last chat.
  db.prepare(
    `insert into sessions (digest, user_id, device_name, device_platform, created_at)
     values (?, ?, '', '', ?)`,
  ).run(digest(token), FIRST_FRIEND + CHATS - 1, ago(0))
  return { token, convId: lastChat }
}
