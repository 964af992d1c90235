import { parseUnits } from 'viem'
import { chainMoney } from './catalogue'

/** Enough of each coin to try everything, fees included. */
const coinGifts: Record<string, string> = {
  ETH: '0.5',
  BNB: '1',
  MATIC: '200',
  MNT: '100',
  AVAX: '10',
  FTM: '200',
  CELO: '100',
  XDAI: '50',
  CFX: '500',
  BOT: '100',
  BTC: '0.01',
  SOL: '2',
  TRX: '300',
  SUI: '20',
}

const TOKEN_GIFT = '200'
const chainsWithTokenGifts = 'ETH BSC BASE ARBITRUM POLYGON TRX SOL SUI'.split(' ')

/** The faucet: returns the test funds that a new wallet receives on a chain. */
export function starterBalances(chain: string): { token: string; units: bigint }[] {
  const money = chainMoney[chain]
  if (!money) return []
  const tokens = chainsWithTokenGifts.includes(chain) ? money.tokens : []
  return [
    { token: '', units: parseUnits(coinGifts[money.coin] ?? '0', money.decimals) },
    ...tokens.map(({ address, decimals }) => ({
      token: address,
      units: parseUnits(TOKEN_GIFT, decimals),
    })),
  ]
}
