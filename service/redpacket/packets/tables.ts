import type { Redpacket, RedpacketRequirement, RedpacketScene } from '../../../src/api/redpacket'
import type { Database } from '../../db'
import { type PacketToken, tokenById } from './tokens'

/** Amounts are base units as strings, because many exceed the safe integers. */
export type Packet = {
  id: number
  code: string
  senderId: number
  /** The session that created the packet. 0 after its device has signed out. */
  sessionId: number
  scene: RedpacketScene
  /** ID of the conversation or live room. Null for the feed. */
  sceneId: number | null
  tokenId: number
  mode: Redpacket['mode']
  shareCount: number
  total: string
  blessing: string
  requirements: RedpacketRequirement[]
  status: Redpacket['status']
  /** In seconds, starting with the payment. */
  lifetime: number
  createdAt: string
  expiresAt: string | null
  /** The transaction that the app reported. */
  txHash: string | null
  /** Whether the card was posted. */
  isShown: 0 | 1
  /** The chat message with the card. */
  cardId: number | null
  /** The amount that was returned to the sender. Null while shares can be claimed. */
  refund: string | null
}

/** Null until the share is claimed. */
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

/** Returns the matching packets, newest first, for example `packets(db, 'senderId = ?', 5)`. */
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

/** Returns the unclaimed amount in base units. */
export const unclaimed = (db: Database, packetId: number) =>
  sum(shares(db, packetId).filter(({ userId }) => !userId))
