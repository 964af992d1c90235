/*
 * Serves the app's remote configuration, with developer settings laid over the fixed values. A
 * hash of the merged result provides both the ETag and the version, so either changes only with
 * the content.
 */
import { createHash } from 'node:crypto'
import { KNOWN_SPENDERS } from '../../src/wallet/config/knownSpenders'
import type { Service } from '../context'
import type { DevSettings } from '../dev/settings'
import { vaultAddress as perpsVault } from '../trade/exchange/vault'
import { exchangeAddress } from '../trade/swap/evmExchange'
import { BASE } from './base'

/** Remote configuration. Missing values keep the app's defaults. */
const config = {
  knownSpenders: {
    ...KNOWN_SPENDERS,
    [exchangeAddress]: 'Zelvian Exchange',
    [perpsVault]: 'OSDEX MarginVault',
  },
  gasPack: { rechargeChains: ['BSC', 'ETH', 'BASE', 'SOL', 'TRX'], amountPresets: [10, 50, 100] },
  hongbao: { maxAmount: 500, maxSlots: 200, ttlHours: [1, 6, 24, 72, 168] },
  socialRedpacket: { maxCountDm: 10, maxCountGroup: 200 },
  swap: {
    slippagesBps: [10, 50, 100, 300],
    defaultSlippageBps: 100,
    // Gas on the local Ethereum chain costs more than the app's default.
    gasMin: { ETH: 0.002 },
    crossNativeReserve: {
      SOL: 0.01,
      ETH: 0.002,
      BASE: 0.001,
      ARBITRUM: 0.001,
      OPTIMISM: 0.001,
      BSC: 0.002,
      POLYGON: 0.1,
      AVALANCHE: 0.02,
      TRX: 30,
    },
  },
}

export function clientConfig({ app }: Service, settings: DevSettings) {
  app.get(`${BASE}/client-config`, (request, reply) => {
    // Replaces whole sections: a setting for "swap" has to repeat gasMin and the rest, or they're
    // missing. Read on each request, so changes apply at once.
    const current = { ...config, ...settings.get('clientConfig') }
    const digest = createHash('sha256').update(JSON.stringify(current)).digest('hex')
    const etag = `"${digest.slice(0, 16)}"`
    // Clients may keep a copy but must ask before using it, and a matching ETag saves them the
    // body.
    reply.headers({ etag, 'cache-control': 'no-cache' })
    if (request.headers['if-none-match'] === etag) return reply.code(304).send()
    // Eight hex digits make a 32-bit number. It identifies a version but doesn't grow with newer
    // ones.
    return { ok: true, config: current, version: Number.parseInt(digest.slice(0, 8), 16) }
  })
}
