import type { Redpacket, RedpacketRequirement, RedpacketScene } from '../../../src/api/redpacket'
import type { Database } from '../../db'
import { type PacketToken, tokenById } from './tokens'

/** Amounts are whole numbers of base units as text: many are too large for a number. */
export type Packet = {
  id: number
  code: string
  senderId: number
  /** The session that ordered it; 0 once its device has signed itself out. */
  sessionId: number
  scene: RedpacketScene
  /** The conversation or the live room; null for the feed. */
  sceneId: number | null
  tokenId: number
  mode: Redpacket['mode']
  shareCount: number
  total: string
  blessing: string
  requirements: RedpacketRequirement[]
  status: Redpacket['status']
  /** Seconds from the payment on. */
  lifetime: number
  createdAt: string
  expiresAt: string | null
  /** The payment that the app reported. */
  txHash: string | null
  /** Its card is where people can see it. */
  isShown: 0 | 1
  /** The message of a chat that is its card. */
  cardId: number | null
  /** What was left when nobody could grab any more: the sender's again. Null until then. */
  refund: string | null
}

/** Nobody's until somebody grabs it. */
export type Share = {
  id: number
  packetId: number
  amount: string
  isBest: 0 | 1
  userId: number | null
  at: string | null
}

export function createTables(db: Database) {
  db.exec(`
    create table if not exists packets (
      id integer primary key autoincrement, code text not null unique, senderId integer not null,
      scene text not null, sceneId integer, tokenId integer not null, mode text not null,
      shareCount integer not null, total text not null, blessing text not null,
      requirements text not null, status text not null, lifetime integer not null,
      createdAt text not null, expiresAt text, txHash text, isShown integer not null default 0,
      cardId integer, refund text, sessionId integer not null default 0);
    create index if not exists packets_of_sender on packets (senderId);
    create index if not exists packets_by_status on packets (status, expiresAt);
    create index if not exists packets_shown on packets (status, isShown, scene);
    create index if not exists packets_in_place on packets (scene, sceneId);
    create table if not exists packet_shares (
      id integer primary key, packetId integer not null references packets, amount text not null,
      isBest integer not null, userId integer, at text, unique (packetId, userId));
    create index if not exists packet_shares_of_user on packet_shares (userId);
    create table if not exists packet_arrivals (
      id integer primary key, chain text not null, hash text not null, tokenId integer not null,
      amount text not null, sender text not null, at integer not null);
    create index if not exists packet_arrivals_by_hash on packet_arrivals (hash);
    create index if not exists packet_arrivals_by_time on packet_arrivals (at);
    create table if not exists packet_reports (
      user_id integer not null references users on delete cascade, hash text not null,
      packetId integer not null, primary key (user_id, hash));
    create index if not exists packet_reports_by_hash on packet_reports (hash);
    create table if not exists packet_payments (
      chain text not null, hash text not null, tokenId integer not null, amount text not null,
      packetId integer, userId integer);
    create index if not exists packet_payments_by_hash on packet_payments (hash);
    create table if not exists packet_claims (
      id integer primary key autoincrement, userId integer not null, tokenId integer not null,
      address text not null, amount text not null, deadline integer not null, status text not null,
      txHash text, reportedAt integer, failReason text);
    create index if not exists packet_payments_of_user on packet_payments (userId);
    create index if not exists packet_claims_of_user on packet_claims (userId);
    create index if not exists packet_claims_by_status on packet_claims (status);
  `)
  // Packets that ended in an earlier version.
  for (const { id } of packets(db, `status in ('expired', 'ended') and refund is null`)) {
    db.run`update packets set refund = ${String(unclaimed(db, id))} where id = ${id}`
  }
}

/** The packets that fit, such as `packets(db, 'senderId = ?', 5)`, newest first. */
export function packets(db: Database, where: string, ...values: (number | string)[]): Packet[] {
  const rows = db.prepare(`select * from packets where ${where} order by id desc`).all(...values)
  return (rows as (Packet & { requirements: string })[]).map((row) => ({
    ...row,
    requirements: JSON.parse(row.requirements),
  }))
}

export const tokenOf = ({ tokenId }: { tokenId: number }) => tokenById(tokenId) as PacketToken

export const shares = (db: Database, packetId: number) =>
  db.rows<Share>`select * from packet_shares where packetId = ${packetId} order by id`

export const sum = (rows: { amount: string }[]) =>
  rows.reduce((total, { amount }) => total + BigInt(amount), 0n)

/** Base units that nobody has grabbed. */
export const unclaimed = (db: Database, packetId: number) =>
  sum(shares(db, packetId).filter(({ userId }) => !userId))
