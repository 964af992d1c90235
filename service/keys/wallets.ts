/**
 * Stores the wallets of all accounts: their names and addresses, and which addresses are proven.
 *
 * The private-key page registers a wallet with two requests below /api/consumer/v1/consumer:
 *   POST /wallet/address/challenge → {challenge, walletId}
 *   POST /wallet/private-key {walletId?, label?, addresses, challenge, proofs} → {walletId}
 * `addresses` is a list of {family, address, subtype?}. `proofs` are created by workers/addressProof.ts.
 *
 * Without a `walletId`, a new wallet is created with the ID from the first response, so that the page can store the
 * keys before. Its addresses may be unproven. With a `walletId`, proven addresses are added to an existing wallet,
 * if the request also proves one that it already has. A session alone can't add any.
 */
import { setImmediate } from 'node:timers/promises'
import type { FastifyRequest } from 'fastify'
import { z } from 'zod'
import { DAY } from '../../src/platform/durations'
import { provesAddress } from '../../workers/addressProof'
import type { Service, StoredWallet, WalletAddress, Wallets } from '../context'
import { ServiceError, tooManyRequests } from '../errors'
import { address, id, list, maybe, text, truncated } from '../fields'
import { takes } from '../requests'
import type { Notices } from '../wallet/notices'
import { pending } from './pending'

export const BASE = '/api/consumer/v1/consumer'

const NEW_WALLET_MS = DAY
/**
 * In dollars. Limits what the service pays to an account's new wallets in their first day. A thief with a
 * stolen session could have added them. Small amounts don't have to wait.
 */
export const NEW_WALLETS_USD = 50
/** Addresses of one wallet. A phrase has nine, and each one is looked up when the wallet is shown. */
const MAX_ADDRESSES = 30

type NewWallet = Pick<StoredWallet, 'userId' | 'label' | 'scheme' | 'addressList'> & {
  /** The ID of a threshold wallet is reserved before its keys exist. */
  id?: number
  hdIndex?: number
}

export type WalletStore = Omit<Wallets, 'hasRecoverable'> & {
  /** Returns the wallet, or throws if it belongs to another user. */
  owned(request: Pick<FastifyRequest, 'headers'>, walletId: number): StoredWallet
  /** Reserves an ID. */
  reserveId(): number
  insert(wallet: NewWallet, request: Pick<FastifyRequest, 'headers'>): StoredWallet
  changed(wallet: StoredWallet): void
}

/** Starts at a high number, because the app shows IDs next to names, where "#2" would look like a position. */
const FIRST_ID = 10_001

export function wallets(service: Service, news: Notices): WalletStore {
  const { app, db, accounts } = service
  db.exec(`
    create table if not exists wallet_ids (id integer primary key autoincrement);
    create table if not exists wallets (
      id integer primary key, user_id integer not null, label text not null, scheme text not null,
      hd_index integer not null, created_at integer not null default 0);
    create index if not exists wallets_of_user on wallets (user_id);
    create table if not exists wallet_addresses (
      wallet_id integer not null references wallets on delete cascade, family text not null,
      address text not null, subtype text, proven integer not null,
      primary key (wallet_id, family, address));
    create index if not exists wallet_addresses_by_address
      on wallet_addresses (address collate nocase);
  `)
  const challenges = pending<{ userId: number; newWalletId: number; answer?: number }>()
  const listeners: ((wallet: StoredWallet) => void)[] = []

  type Row = { id: number; user_id: number; label: string; scheme: string; hd_index: number }
  const read = (row: Row): StoredWallet => {
    const listed = db.rows<WalletAddress>`select family, address, subtype from wallet_addresses
      where wallet_id = ${row.id} order by rowid`
    const addressList = listed.map(({ subtype, ...rest }) => ({
      ...rest,
      ...(subtype && { subtype }),
    }))
    const addresses: Record<string, string> = {}
    for (const { family, address } of addressList) addresses[family] ??= address
    return {
      id: row.id,
      userId: row.user_id,
      label: row.label,
      scheme: row.scheme as StoredWallet['scheme'],
      hdIndex: row.hd_index,
      addresses,
      addressList,
    }
  }

  const addAddresses = (walletId: number, list: WalletAddress[], proven: boolean) => {
    for (const { family, address, subtype = null } of list) {
      db.run`insert or ignore into wallet_addresses
        values (${walletId}, ${family}, ${address}, ${subtype}, ${proven ? 1 : 0})`
    }
  }

  const self: WalletStore = {
    of: (userId) =>
      db.rows<Row>`select * from wallets where user_id = ${userId} order by id`.map(read),
    get(walletId) {
      const row = db.row<Row>`select * from wallets where id = ${walletId}`
      return row ? read(row) : null
    },
    withAddress: (address) =>
      db.rows<Row>`select distinct wallets.* from wallets
        join wallet_addresses on wallet_id = wallets.id where address = ${address} collate nocase
        and (address = ${address} or family = 'EVM') and user_id > 0`.map(read),
    proven: (userId) =>
      db.rows<WalletAddress>`select family, address from wallet_addresses
        join wallets on wallets.id = wallet_id where user_id = ${userId} and proven`,
    isNew: (walletId) =>
      Boolean(
        db.row`select 1 from wallets join users on users.id = user_id
          where wallets.id = ${walletId} and wallets.created_at > ${Date.now() - NEW_WALLET_MS} and (
            unixepoch(users.created_at) * 1000 < wallets.created_at - ${NEW_WALLET_MS} or exists (
              select 1 from wallets earlier where earlier.user_id = wallets.user_id
              and earlier.created_at < wallets.created_at))`,
      ),
    payoutAddress(userId, usd, chosenId) {
      const proven = new Set(self.proven(userId).map(({ address }) => address))
      const provenWallets = self
        .of(userId)
        .filter(({ addresses }) => proven.has(addresses.EVM ?? ''))
      const recent = provenWallets.filter(({ id }) => self.isNew(id))
      const receivedUsd = recent.reduce(
        (sum, { addresses }) => sum + service.payouts.giftsTo(addresses.EVM ?? ''),
        0,
      )
      const ready = provenWallets.filter((wallet) => !recent.includes(wallet))
      // The keys of the chosen wallet are on the user's phone. Those of the first wallet may be lost.
      if (receivedUsd + usd <= NEW_WALLETS_USD) ready.push(...recent)
      const wallet = ready.find(({ id }) => id === chosenId) ?? ready[0]
      return wallet?.addresses.EVM ?? null
    },
    onChange: (listener) => void listeners.push(listener),
    changed: (wallet) => {
      for (const listener of listeners) listener(wallet)
    },
    owned(request, walletId) {
      const { userId } = accounts.session(request)
      const wallet = self.get(walletId)
      if (wallet?.userId !== userId) throw new ServiceError(404, '找不到这个钱包', 'NO_WALLET')
      return wallet
    },
    reserveId: () =>
      Number(
        db.run`insert into wallet_ids select max(coalesce(max(id) + 1, 0), ${FIRST_ID})
          from wallet_ids`.lastInsertRowid,
      ),
    insert({ id = self.reserveId(), userId, label, scheme, hdIndex, addressList }, request) {
      if (!service.isWithinLimit('newWallets', userId)) throw tooManyRequests()
      // Prevents huge indexes, which would leave none for the next wallet.
      const next = db.value<number>`select coalesce(max(hd_index) + 1, 0) from wallets
        where user_id = ${userId}`
      db.run`insert into wallets values (${id}, ${userId}, ${label}, ${scheme},
        ${Math.min(hdIndex ?? next, next)}, ${Date.now()})`
      // Warn the owner, because a thief with a stolen session could have added the wallet to receive their
      // money.
      if (self.of(userId).length > 1 || self.isNew(id)) {
        const notice = {
          box: 'security',
          kind: 'security.wallet',
          title: '账户添加了新钱包',
          body: '「{wallet}」已添加到你的账户。如果不是你本人操作,请不要向它转入资产,并注销不认识的设备。',
          values: { wallet: label },
        } as const
        news.add(userId, notice, request)
      }
      // Addresses of threshold wallets are proven, because the service took part in creating their keys.
      addAddresses(id, addressList, scheme === 'dkls23_2of3')
      return self.get(id) as StoredWallet
    },
  }

  const newName = takes({ body: { walletId: id, label: text(64) } })
  app.post(`${BASE}/wallet/rename`, newName, (request) => {
    const { walletId, label } = request.body
    const wallet = self.owned(request, walletId)
    if (!label) throw new ServiceError(400, '请输入钱包名称', 'BAD_LABEL')
    db.run`update wallets set label = ${label} where id = ${wallet.id}`
  })

  app.get(
    `${BASE}/wallet/address/unproven-count`,
    (request) => db.row`select count(*) as count from wallet_addresses
      join wallets on wallets.id = wallet_id
      where user_id = ${accounts.session(request).userId} and not proven`,
  )

  app.post(`${BASE}/wallet/address/challenge`, (request) => {
    const { userId, sessionId } = accounts.session(request)
    const newWalletId = self.reserveId()
    return { challenge: challenges.add({ userId, newWalletId }, sessionId), walletId: newWalletId }
  })

  const privateKeyWallet = takes({
    body: {
      walletId: maybe(id),
      label: maybe(truncated(64)),
      addresses: list(
        z.object({ family: text(20), address, subtype: maybe(text(20)) }),
        MAX_ADDRESSES,
      ).default([]),
      challenge: text(),
      proofs: list(z.object({ address, publicKey: text(), signature: text(1000) })).default([]),
    },
  })
  app.post(`${BASE}/wallet/private-key`, privateKeyWallet, async (request) => {
    const { userId } = accounts.session(request)
    const { walletId, label, addresses, challenge, proofs } = request.body
    const stored = challenges.get(challenge)
    if (stored?.userId !== userId) {
      throw new ServiceError(400, '地址验证已过期,请重试', 'BAD_CHALLENGE')
    }
    const existing = walletId === undefined ? null : self.owned(request, walletId)
    if (existing && existing.scheme !== 'privatekey') {
      throw new ServiceError(400, '这个钱包不能加入私钥', 'BAD_SCHEME')
    }
    const nameOf = ({ family, address }: WalletAddress) => `${family} ${address}`
    const proved = new Set<string>()
    for (const entry of [...(existing?.addressList ?? []), ...addresses]) {
      const proof = proofs.find(({ address }) => address === entry.address)
      if (!proof || proved.has(nameOf(entry))) continue
      await setImmediate() // lets other requests run between the slow checks
      if (provesAddress(entry, proof, challenge)) proved.add(nameOf(entry))
    }
    const isProved = (entry: WalletAddress) => proved.has(nameOf(entry))
    // Browsers repeat a request automatically if the response was lost.
    if (stored.answer) return { walletId: stored.answer }
    const areAddresses = addresses.every(({ family, address }) =>
      service.chains.isAddress(family, address),
    )
    if (!areAddresses || (!existing && addresses.length === 0)) {
      throw new ServiceError(400, '没有可保存的地址', 'NO_ADDRESS')
    }
    if (existing && !existing.addressList.some(isProved)) {
      throw new ServiceError(403, '这些地址不属于所选钱包', 'NOT_ITS_KEY')
    }

    const wallet = db.transaction(() => {
      const { id } =
        existing ??
        self.insert(
          {
            id: stored.newWalletId,
            userId,
            label: label || '钱包',
            scheme: 'privatekey',
            addressList: addresses,
          },
          request,
        )
      if (existing) addAddresses(id, addresses.filter(isProved), true)
      const { addressList } = self.get(id) as StoredWallet
      if (addressList.length > MAX_ADDRESSES) throw tooManyRequests()
      for (const { family, address } of addressList.filter(isProved)) {
        db.run`update wallet_addresses set proven = 1 where wallet_id = ${id} and family = ${family}
          and address = ${address}`
      }
      return self.get(id) as StoredWallet
    })()
    stored.answer = wallet.id
    self.changed(wallet)
    return { walletId: wallet.id }
  })

  return self
}
