/*
 * Turns symbols, chain keys and contracts into logo URLs. Nothing is loaded here, so a URL doesn't
 * prove that the image exists; the logo components try several in turn. Functions return undefined
 * if their required input is missing, which those components skip. The table of well-known logos
 * is filled once, when the module loads, and its explicit entries replace those derived from the
 * chains.
 */
import { webHost } from '../platform/settings'
import { coinId, getChains, repositoryLogo } from './catalogue'

/** Increase it to make all apps reload the logos. */
const LOGO_VERSION = 2

/** Returns the URL of a coin's logo by its symbol or chain key. */
export function logoUrl(symbolOrKey?: string | null): string | undefined {
  const id = coinId(symbolOrKey)
  // Without an ID there is no URL, and the caller goes on to its next candidate.
  return id && `${webHost}/logos/${id}.png?v=${LOGO_VERSION}`
}

/**
 * Needs both the chain and the contract. The symbol is optional and is sent empty if missing.
 */
export function tokenLogoByContract(
  chain?: string | null,
  contract?: string | null,
  symbol?: string | null,
): string | undefined {
  // A contract of blanks only counts as missing.
  const address = contract?.trim()
  if (!chain || !address) return undefined
  // Symbols and contracts can contain characters such as "&" or ":", which would break the query
  // if they weren't encoded.
  const query = [
    `chain=${encodeURIComponent(chain.toUpperCase())}`,
    `contract=${encodeURIComponent(address)}`,
    `symbol=${encodeURIComponent(symbol ?? '')}`,
  ]
  return `${webHost}/api/v1/logo/token?${query.join('&')}&img=1&v=${LOGO_VERSION}`
}

/**
 * Works without a contract, so only the symbol is required. A missing chain is sent as an empty
 * parameter.
 */
export function tokenLogoBySymbol(
  symbol?: string | null,
  chain?: string | null,
): string | undefined {
  const name = symbol?.trim()
  if (!name) return undefined
  const query = `symbol=${encodeURIComponent(name)}&chain=${encodeURIComponent(chain?.toUpperCase() ?? '')}`
  return `${webHost}/api/v1/logo/by-symbol?${query}&img=1&v=${LOGO_VERSION}`
}

/** Logos of well-known coins and tokens. A coin that several chains share has the logo of the first one. */
export const TOKEN_LOGOS: Readonly<Record<string, string>> = {
  ...Object.fromEntries([...getChains()].reverse().map(({ native, logo }) => [native, logo])),
  BNB: repositoryLogo('binance'),
  USDT: repositoryLogo('ethereum', '0xdAC17F958D2ee523a2206206994597C13D831ec7'),
  USDC: repositoryLogo('ethereum', '0xA0b86991c6218b36c1d19D4a2e9Eb0cE3606eB48'),
  DAI: repositoryLogo('ethereum', '0x6B175474E89094C44Da98b954EedeAC495271d0F'),
  WBTC: repositoryLogo('ethereum', '0x2260FAC5E5542a773Aa44fBCfeDf7C193bc2C599'),
  WETH: repositoryLogo('ethereum', '0xC02aaA39b223FE8D0A0e5C4F27eAD9083C756Cc2'),
  LINK: repositoryLogo('ethereum', '0x514910771AF9Ca656af840dff83E8264EcF986CA'),
  UNI: repositoryLogo('ethereum', '0x1f9840a85d5aF5bf1D1762F925BdADdC4201F984'),
  ARB: repositoryLogo('arbitrum', '0x912CE59144191C1204E64559FE8253a0e49E6548'),
  OP: repositoryLogo('optimism', '0x4200000000000000000000000000000000000042'),
  CAKE: repositoryLogo('smartchain', '0x0E09FaBB73Bd3Ade0a17ECC321fD13a19e81cE82'),
  SPCX: `${webHost}/logos/tok-SOL-SPCXxcqXj6e5dJDVNovHN8744zkbhM2bYudU45BimGb.jpg`,
  SPCXX: `${webHost}/logos/tok-SOL-Xs3oZwbHvqis4NYcf4YKWmEia2eC84wSiVrcYcTqpH8.png`,
}

export function tokenLogo(symbol?: string | null): string | undefined {
  // The explicit entries have upper-case keys, so "usdt" finds the logo of USDT.
  const name = symbol?.toUpperCase() ?? ''
  return Object.hasOwn(TOKEN_LOGOS, name) ? TOKEN_LOGOS[name] : undefined
}
