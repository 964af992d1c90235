/*
 * Serves the steps of a swap over HTTP: listing tokens, quoting, building the transaction to sign,
 * and following it. The build route turns a quoted route id, a seller and a recipient into an
 * order. Orders that settle at once on an EVM chain go straight to the exchange, while orders
 * between chains are first stored by transfers, which pays out after the payment arrives. The
 * status route therefore asks the chain about the first kind and transfers about the second.
 */
import { randomUUID } from 'node:crypto'
import { encodeFunctionData, erc20Abi, type Hex, isAddress } from 'viem'
import { contractForm } from '../../chains/tron/address'
import { bridgeAbi, bridgeAddress } from '../../chains/tron/bridge'
import type { Service } from '../../context'
import { ServiceError } from '../../errors'
import { address, maybe, text } from '../../fields'
import { takes } from '../../requests'
import { BASE } from '../../wallet/base'
import { evmReader } from '../../wallet/evmReader'
import { evmExchange } from './evmExchange'
import { arrivalWords, familyOf, isAtOnce, type Order } from './order'
import { quoteBook, quoteRequest, swapTokens } from './quotes'
import { solanaSale } from './solanaSale'
import { transfers } from './transfers'

const SWAP = '/api/swap'

/**
 * The constant tuple lets viem check the arguments against the ABI. The amount stays a bigint in
 * the token's smallest units.
 */
function tronCall(order: Order) {
  const { sold, soldUnits } = order
  const args = [contractForm(sold.address), soldUnits, arrivalWords(order)] as const
  return {
    kind: 'trx_trigger',
    to: bridgeAddress,
    routerAddress: bridgeAddress,
    data: encodeFunctionData({ abi: bridgeAbi, functionName: 'bridge', args }),
    value: '0',
  }
}

/** Routes of the swap service, which needs no login, and of the allowance check, which needs one. */
export function swap(service: Service) {
  const { app, accounts, chains } = service
  const { quote, take } = quoteBook(service)
  const exchange = evmExchange(service)
  const { expect, progress } = transfers(service)

  /** Builds the transaction for the seller to sign. */
  async function build(order: Order) {
    const { sold, bought } = order
    const family = familyOf(sold.chain)
    const comesAtOnce = isAtOnce(sold.chain, bought.chain)
    if (comesAtOnce && family === 'EVM') return exchange.fill(order)
    // Must run before the seller gets anything to sign. An arriving payment is matched to a stored
    // row by its deposit address, and without a row it is skipped.
    if (!comesAtOnce) expect(order)
    // An EVM order that reaches this switch is a bridge, since the other kind has returned above.
    switch (family) {
      case 'SOL':
        return { kind: 'sol_versioned', swapTransaction: await solanaSale(service, order) }
      case 'TRX':
        return tronCall(order)
      default:
        return exchange.bridge(order)
    }
  }

  app.get(`${SWAP}/tokens`, takes({ query: { chain: text(40) } }), ({ query }) => ({
    tokens: swapTokens(query.chain),
  }))

  app.post(`${SWAP}/quote`, takes({ body: quoteRequest }), async ({ body }) => {
    const answer = await quote(body)
    // Deploying the contract takes some seconds, so it starts while the user reads the quote.
    const { fromChain } = body
    // The answer doesn't wait for this call. Without the catch, a failed deployment would be an
    // unhandled rejection, which ends a Node process by default.
    if (answer.ok && familyOf(fromChain) === 'EVM') exchange.open(fromChain).catch(console.error)
    return answer
  })

  app.post(
    `${SWAP}/build`,
    takes({ body: { route_id: text(), sender: address, recipient: address } }),
    async ({ body }) => {
      const { sender: seller, recipient } = body
      // Drops the quote's own field, so that it doesn't end up in the order, which transfers
      // stores whole as JSON.
      const { at: _, ...wanted } = take(body.route_id)
      // Each address is checked on its own chain: a sale from SOL to TRX needs a SOL seller and a
      // TRX recipient.
      if (
        !chains.isAddress(wanted.sold.chain, seller) ||
        !chains.isAddress(wanted.bought.chain, recipient)
      ) {
        throw new ServiceError(400, '收款地址格式不正确', 'BAD_ADDRESS')
      }
      // The random id keeps two orders apart even if their tokens, amounts and addresses are
      // equal.
      return { built: await build({ ...wanted, id: randomUUID(), seller, recipient }) }
    },
  )

  app.get(
    `${SWAP}/status`,
    // The history doesn't know the destination of a bridge.
    takes({ query: { fromChain: text(40), toChain: maybe(text(40)), txHash: address } }),
    async ({ query }) => {
      const { fromChain, toChain = '', txHash } = query
      // A confirmed source transaction doesn't complete a bridge. It is done once the payout to
      // the recipient is paid.
      if (!isAtOnce(fromChain, toChain)) return progress(fromChain, txHash)
      const { status } = await chains.status(fromChain, txHash)
      // Uses the same word for success as the bridge branch. Other states pass unchanged.
      return { status: status === 'confirmed' ? 'done' : status }
    },
  )

  app.post(
    `${BASE}/swap/allowance`,
    takes({ body: { chain: text(40), token: address, owner: address, spender: address } }),
    async (request) => {
      accounts.session(request)
      const { chain, token, owner, spender } = request.body
      const reader = evmReader(service, chain)
      // viem also rejects mixed-case addresses with a wrong checksum. The check inside the
      // callback doesn't narrow the types, hence the casts below.
      const known = [token, owner, spender].every((address) => isAddress(address))
      if (!reader || !known) throw new ServiceError(400, '请求参数有误', 'BAD_ALLOWANCE')
      const allowance = await reader.readContract({
        address: token as Hex,
        abi: erc20Abi,
        functionName: 'allowance',
        args: [owner as Hex, spender as Hex],
      })
      // JSON can't hold a bigint, and a number would lose digits of large allowances.
      return { allowance: String(allowance) }
    },
  )
}
