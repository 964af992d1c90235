import { formatUnits, getAddress, parseUnits } from 'viem'
import { chainRecord } from '../../src/chains/chainTable'
import { isAddress } from '../../src/chains/isAddress'
import type { Chains, Holding, Movement, Service, StoredWallet } from '../context'
import { ServiceError } from '../errors'
import { bitcoin, bitcoinChainOf } from './bitcoin/bitcoin'
import { chainMoney, evmChains } from './catalogue'
import { evm } from './evm/evm'
import { explorer } from './explorer'
import { type HeldUnits, openLedger, type StoredLeg } from './ledger'
import { solana } from './solana/solana'
import { starterBalances } from './starterBalances'
import { sui } from './sui/sui'
import { tron } from './tron/tron'

/** The operations that every chain family implements, such as EVM or Bitcoin. */
type Family = {
  /** Mints money. `token` is empty for the native coin. */
  give(chain: string, address: string, token: string, units: bigint): Promise<void> | void
  /** Number of the newest block. */
  height(chain: string): Promise<number> | number
  /**
   * Called after an address got a fee credit in the ledger, so that the chain accepts it as
   * payment.
   */
  lent?(chain: string, address: string, units: bigint): Promise<void> | void
  close?(): Promise<void> | void
}

type AddressBook = Pick<StoredWallet, 'addresses' | 'addressList'>

const order = Object.keys(chainMoney)
const ledgerChain = (chain: string) => (chain === 'BTC_TR' ? 'BTC' : chain)
const isEvm = (address: string) => /^0x[0-9a-f]{40}$/i.test(address)

/** Returns whether an address is valid on a chain, and spelled as in its ledger. */
function isAddressOn(chain: string, address: string): boolean {
  const family = chain === 'EVM' ? chain : chainMoney[chain] && chainRecord(chain)?.family
  if (!family || address !== address.trim() || !isAddress(family, address)) return false
  return family === 'BTC'
    ? bitcoinChainOf(address) === chain
    : family !== 'SUI' || address === address.toLowerCase()
}

/** Returns all addresses of a wallet, spelled as in the ledger. */
function addressesOf({ addresses, addressList }: AddressBook): string[] {
  const all = [...Object.values(addresses), ...addressList.map(({ address }) => address)]
  return [...new Set(all.map((address) => (isEvm(address) ? getAddress(address) : address)))]
}

/**
 * Runs the local chains: serves their nodes under /chain/, and gives the service their balances and
 * transactions.
 */
export function chains(service: Service): Chains {
  const ledger = openLedger(service.db)
  const evmFamily = evm(service, ledger)
  const bitcoinFamily = bitcoin(service, ledger)
  const families: Record<string, Family> = {
    ...Object.fromEntries(Object.keys(evmChains).map((key) => [key, evmFamily])),
    EVM: evmFamily,
    BTC: bitcoinFamily,
    BTC_TR: bitcoinFamily,
    SOL: solana(service, ledger),
    TRX: tron(service, ledger),
    SUI: sui(service, ledger),
  }

  function family(chain: string): Family {
    const found = families[chain]
    if (!found) throw new ServiceError(404, '不支持的网络', 'UNKNOWN_CHAIN')
    return found
  }

  function holding({ chain, token, units }: Omit<HeldUnits, 'address'>): Holding {
    const { symbol, decimals } = money(chain, token)
    return { chain, symbol, tokenAddress: token, decimals, amount: formatUnits(units, decimals) }
  }

  function money(chain: string, token: string) {
    const { coin = '', decimals = 0 } = chainMoney[chain] ?? {}
    if (!token) return { symbol: coin, decimals }
    // A token whose creation failed is unknown.
    return ledger.token(chain, token) ?? { symbol: token.slice(0, 4), decimals: 0 }
  }

  function movement(leg: StoredLeg): Movement {
    const { chain, hash, from, to, token, units, approval, at, status } = leg
    const { symbol, decimals } = money(chain, token)
    const amount = formatUnits(units, decimals)
    const moved = { chain, hash, from, to, symbol, tokenAddress: token, at, status }
    return approval
      ? { ...moved, amount: '0', approval: { spender: to, amount } }
      : { ...moved, amount }
  }

  /**
   * Wallets list Bitcoin as two chains, by the type of address. A transfer between both belongs to
   * the sender's.
   */
  function movementOf(ownAddresses: string[], leg: StoredLeg): Movement {
    const seen = movement(leg)
    if (leg.chain !== 'BTC') return seen
    return { ...seen, chain: bitcoinChainOf(ownAddresses.includes(leg.from) ? leg.from : leg.to) }
  }

  explorer(service, ledger, movement)
  service.app.addHook('onReady', async () => ledger.catchUp())

  return {
    async holdings(wallet) {
      return addressesOf(wallet)
        .flatMap((address) => ledger.held(address))
        .filter(({ units }) => units > 0n)
        .sort((a, b) => order.indexOf(a.chain) - order.indexOf(b.chain) || +!!a.token - +!!b.token)
        .map(holding)
    },

    async history(wallet) {
      const ownAddresses = addressesOf(wallet)
      const legs = new Map<string, StoredLeg>()
      for (const leg of ownAddresses.flatMap(ledger.legs)) {
        legs.set(`${leg.chain} ${leg.hash} ${leg.position}`, leg)
      }
      return [...legs.values()]
        .sort((a, b) => b.at - a.at)
        .map((leg) => movementOf(ownAddresses, leg))
    },

    newest(wallet, maxCount) {
      const ownAddresses = addressesOf(wallet)
      const all = ownAddresses.flatMap((address) => ledger.newest(address, maxCount))
      const found = new Map(all.map((entry) => [`${entry.chain} ${entry.hash}`, entry]))
      const counted = ownAddresses.reduce((sum, address) => sum + ledger.count(address), 0)
      return {
        list: [...found.values()].sort((a, b) => b.at - a.at).slice(0, maxCount),
        // A transfer between two addresses of the wallet was counted twice.
        total: counted - (all.length - found.size),
      }
    },

    movements(wallet, { chain, hash }) {
      const ownAddresses = addressesOf(wallet)
      return ledger
        .legsOf(ledgerChain(chain), hash)
        .filter(({ from, to }) => ownAddresses.includes(from) || ownAddresses.includes(to))
        .map((leg) => movementOf(ownAddresses, leg))
    },

    async status(chain, hash) {
      const { height } = family(chain)
      const found = ledger.transaction(ledgerChain(chain), hash)
      const status = found?.status ?? 'pending'
      // A transaction that failed on the chain is in a block, too. One that the node dropped is
      // not.
      if (!found || (status !== 'confirmed' && !found.height)) return { status, confirmations: 0 }
      return { status, confirmations: Math.max(1, (await height(chain)) - found.height + 1) }
    },

    outcome(chain, hash) {
      const found = ledger.transaction(ledgerChain(chain), hash)
      // The node has dropped it, or never accepted it.
      return !found || (found.status === 'failed' && !found.height) ? 'unknown' : found.status
    },

    processFinished: (reader, read) => ledger.follow(reader, (legs) => read(legs.map(movement))),

    isAddress: isAddressOn,

    // Throws synchronously on invalid input, so that the caller's database transaction is rolled
    // back.
    fund({ chain, address, token, amount }) {
      const { give } = family(chain)
      const coin = chainMoney[chain]
      const knownToken = coin?.tokens.find(
        ({ symbol, address: contract }) =>
          symbol === token || contract.toLowerCase() === token?.toLowerCase(),
      )
      if (!coin || !isAddressOn(chain, address) || (token && token !== coin.coin && !knownToken)) {
        throw new ServiceError(400, '请求参数有误', 'BAD_GIFT')
      }
      const units = parseUnits(amount, (knownToken ?? coin).decimals)
      return Promise.resolve(give(chain, address, knownToken?.address ?? '', units))
    },

    lendFee({ name, chain, address, amount }) {
      const { lent } = family(chain)
      const coin = chainMoney[chain]
      if (!coin || !isAddressOn(chain, address)) {
        throw new ServiceError(400, '请求参数有误', 'BAD_PAYER')
      }
      const payer = isEvm(address) ? getAddress(address) : address
      const units = parseUnits(amount, coin.decimals)
      ledger.feeCredits.lend({ name, chain, address: payer, units })
      return Promise.resolve(lent?.(chain, payer, units))
    },

    endFee: ledger.feeCredits.endSoon,
    paidFee(chain, name) {
      const units = ledger.feeCredits.paid(name, Object.hasOwn(evmChains, chain))
      return units === null ? null : formatUnits(units, chainMoney[chain]?.decimals ?? 0)
    },

    async addStarterBalances(wallet) {
      const gifts = addressesOf(wallet).flatMap((address) => {
        const known = new Set(ledger.held(address).map(({ chain }) => chain))
        return order
          .filter((chain) => !known.has(chain) && isAddressOn(chain, address))
          .flatMap((chain) => starterBalances(chain).map((gift) => ({ ...gift, chain, address })))
      })
      await Promise.all(
        gifts.map(({ chain, address, token, units }) =>
          family(chain).give(chain, address, token, units),
        ),
      )
    },

    onChange(listener) {
      ledger.onChange((held) => listener({ ...holding(held), address: held.address }))
    },

    async close() {
      await Promise.all(
        [...new Set(Object.values(families))].map((chainFamily) => chainFamily.close?.()),
      )
      // Lets listeners handle the last changes before the database is closed.
      await new Promise(setImmediate)
    },
  }
}
