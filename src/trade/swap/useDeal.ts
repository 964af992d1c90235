import { useShallow } from 'zustand/react/shallow'
import { receivingAddress } from '../../account/checkedAddresses'
import { useSession, type WalletRecord } from '../../account/session'
import type { SwapRoute } from '../../api/wallet'
import { addressOn } from '../../chains/addressOn'
import { isEvmChain } from '../../chains/catalogue'
import { NOT_LOADED } from '../../wallet/balances/fetchBalances'
import { holdingOf } from '../../wallet/balances/holdingOf'
import { useClientConfig } from '../../wallet/config/clientConfig'
import { useSponsorship } from '../../wallet/fees/useSponsorship'
import { isPositive } from './amountEntry'
import type { QuoteRequest, SwapOrder } from './engine'
import { lacksCoin, reserveOf, shortageOf, shownFee, sponsoredFee } from './fees'
import { type Side, sameToken } from './pair'
import type { PayableToken } from './tokens'
import { type QuoteListener, useQuote } from './useQuote'

/** Unused addresses, for quotes without a wallet. */
const NOBODY = new Map([
  ['SOL', '11111111111111111111111111111111'],
  ['TRX', 'T9yD14Nj9j7xAB4dbGeiX9h8unkKHxuWwb'],
])
const nobodyOn = (chain: string) => NOBODY.get(chain) ?? `0x${'0'.repeat(36)}dEaD`

const NATIVE = { address: '', isNative: true }

/** Returns the request for a swap of one unit, or null if the pair is incomplete. */
export function unitOf(
  pay: Side<PayableToken>,
  receive: Side,
  wallet: WalletRecord | null,
  slippageBps: number,
): QuoteRequest | null {
  const fromAddress = wallet ? addressOn(wallet, pay.chain) : nobodyOn(pay.chain)
  if (!pay.token || !receive.token || !fromAddress || sameToken(pay, receive)) return null
  return {
    fromChain: pay.chain,
    toChain: receive.chain,
    fromTok: pay.token,
    toTok: receive.token,
    amountIn: '1',
    fromAddress,
    toAddress: wallet
      ? receivingAddress(wallet, receive.chain) || fromAddress
      : nobodyOn(receive.chain),
    slippageBps,
  }
}

type Deal = {
  /** The request for the quote, or null to load none. */
  request: QuoteRequest | null
  pay: Side<PayableToken>
  toChain: string
  amount: string
  keepsFee?: boolean
}

/** Combines the quote of a swap with its fees, their payer, and the balances of the wallet. */
export function useDeal(
  { request, pay, toChain, amount, keepsFee }: Deal,
  listener: QuoteListener,
) {
  const { chain, token } = pay
  const session = useSession(
    useShallow(({ user, wallet, balances }) => ({ user, wallet, balances })),
  )
  const { user, wallet, balances } = session
  const config = useClientConfig((state) => state.cfg.swap)
  const { quote, reload: reloadQuote } = useQuote(request, listener)
  const route = quote.status === 'ready' ? quote.routes[0] : null

  const payment = {
    chain,
    isCross: chain !== toChain,
    token,
    amount,
    balance: token ? holdingOf(token, chain, balances) : '0',
    coinBalance: holdingOf(NATIVE, chain, balances),
    keepsFee,
  }
  const estGasNative = sponsoredFee(chain, token)
  const sponsorship = useSponsorship({
    request: {
      chain,
      biz: 'swap',
      fromAddress: addressOn(wallet, chain),
      estGasNative,
      tokenAddress: token && !token.isNative ? token.address : undefined,
      walletId: wallet?.id ?? 0,
    },
    // Bridges cost more, so only wallets without coins for the fee get them sponsored.
    isPossible: isEvmChain(chain) && (!payment.isCross || lacksCoin(payment, config)),
    isTaken: () => true,
    amount: isPositive(amount) ? amount : '0',
  })

  return {
    ...payment,
    ...reserveOf(payment, config),
    // Unknown balances don't count as too low.
    shortage:
      wallet && balances !== NOT_LOADED
        ? shortageOf(payment, config, sponsorship.isSponsored)
        : ('none' as const),
    sponsorship,
    quote,
    route,
    reloadQuote,
    /** Returns an order for exactly what was quoted, or null without a wallet. */
    order(route: SwapRoute): SwapOrder | null {
      if (!request || !user || !wallet) return null
      return {
        ...request,
        route,
        fee: shownFee(route, chain, balances),
        wallet,
        user,
        solAddr: wallet.addresses?.SOL ?? '',
        sponsor: sponsorship.isSponsored ? { estGasNative } : undefined,
      }
    },
  }
}
