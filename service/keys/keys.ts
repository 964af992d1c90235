/*
 * Builds the parts of the service that deal with keys and returns the wallet store, extended by
 * `hasRecoverable`. The store comes first, and the later parts receive it or the objects built
 * from it, so the order of the calls matters. Wallets are also valued here, for the money overview
 * and for the wallet list. Both use a new queue for each request, so one request's wallets wait
 * for each other but not for those of another request.
 */
import { setImmediate } from 'node:timers/promises'
import { accountFunds } from '../../src/account/settings/accountFunds'
import { serialQueue } from '../../src/platform/serialQueue'
import type { Holding, Service, StoredWallet, Wallets } from '../context'
import { addressesOf } from '../wallet/base'
import type { Notices } from '../wallet/notices'
import { worthOf } from '../wallet/worth'
import { cosigner } from './cosigner'
import { creation } from './creation'
import { deviceLink } from './deviceLink'
import { keyShares } from './keyShares'
import { orphanedWallets } from './orphanedWallets'
import { passkeys } from './passkeys'
import { recovery } from './recovery'
import { BASE, wallets } from './wallets'

/**
 * An empty list gives 0, so an address without holdings still gets an entry in `usdByAddress`.
 */
const worthOfAll = (holdings: Holding[]) =>
  holdings.reduce((sum, holding) => sum + worthOf(holding), 0)

/** Passkeys, wallets and the service's part of threshold keys. */
export function keys(service: Service, news: Notices): Wallets {
  const store = wallets(service, news)
  // Has to follow `wallets`, because it deletes expired rows from that table as soon as it is
  // called.
  const left = orphanedWallets(service)
  const shares = keyShares(service, store)
  const codes = recovery(service, store, shares, news, left)
  creation(service, store, shares, codes)
  cosigner(service, store, shares, news)
  passkeys(service, shares, news)
  deviceLink(service)

  service.money.add('wallets', async (userId) => {
    const worth = oneByOne()
    // If one wallet can't be valued, the whole call fails, so a total that lacks a wallet is never
    // returned. The list route below is more lenient.
    const held = store.of(userId).map(async (wallet) => ({ ...wallet, ...(await worth(wallet)) }))
    return accountFunds(await Promise.all(held))
  })

  // Asks for each address separately, because the sums are also needed by address. Two addresses
  // worth 30 and 12 give a `totalUsd` of 42.
  async function worthOfWallet(wallet: StoredWallet) {
    const each = [...addressesOf(wallet)].map(async (address) => {
      const holdings = await service.chains.holdings({ addresses: { address }, addressList: [] })
      return [address, worthOfAll(holdings)] as const
    })
    const found = await Promise.all(each)
    const totalUsd = found.reduce((sum, [, usd]) => sum + usd, 0)
    return { totalUsd, usdByAddress: Object.fromEntries(found) }
  }

  /**
   * Calculates one wallet at a time, so that an account with thousands of them doesn't block other requests.
   */
  function oneByOne() {
    const turn = serialQueue()
    return (wallet: StoredWallet) =>
      turn(async () => {
        // Lets the event loop handle waiting requests before each wallet. Promises that are
        // already settled wouldn't do that.
        await setImmediate()
        return worthOfWallet(wallet)
      })
  }

  service.app.get(`${BASE}/wallet/list`, async (request) => {
    const { userId } = service.accounts.session(request)
    const covered = codes.coveredOf(userId)
    const proven = new Set(store.proven(userId).map(({ address }) => address))
    const worth = oneByOne()
    // A failed valuation only leaves out `totalUsd` and `usdByAddress`; the wallet itself stays in
    // the list.
    const list = store.of(userId).map(async (wallet) => {
      const { id, label, scheme, hdIndex, addresses, addressList } = wallet
      return {
        id,
        label,
        scheme,
        hd_index: hdIndex,
        status: 'active',
        addresses,
        addressList,
        ...(scheme === 'dkls23_2of3' && { ...shares.publicKeysOf(id), backedUp: covered.has(id) }),
        ...(await worth(wallet).catch(() => ({}))),
        // Shown only for proven addresses, because anybody can list a foreign address. Balances on a chain
        // are public, but this one isn't.
        ...(addresses.EVM &&
          proven.has(addresses.EVM) && { perpsUsd: service.exchange.heldUsd(addresses.EVM) }),
      }
    })
    return { list: await Promise.all(list) }
  })

  return { ...store, hasRecoverable: left.areThere }
}
