/*
 * Combines the tokens listed for each chain with those that users add themselves. `findToken`
 * searches the list, and `readToken` falls back to asking the contract when a token isn't there.
 * The routes return both kinds together and store new custom tokens per user. `customHoldings`
 * then reads the balance of each stored token from its contract.
 */
import { erc20Abi, formatUnits, type Hex, isAddress } from 'viem'
import { chainMoney, isDecimals } from '../chains/catalogue'
import type { Holding, Service } from '../context'
import { ServiceError } from '../errors'
import { maybe, text, whole } from '../fields'
import { keepNewest } from '../keepNewest'
import { takes } from '../requests'
import { BASE, comparable } from './base'
import { coinBySymbol } from './coins'
import { tokenReader } from './evmReader'

/** `address` is "NATIVE" for a chain's own coin. */
export type ListedToken = { chain: string; symbol: string; address: string; decimals: number }

/**
 * Each chain contributes its own coin first, then its tokens, all in one flat list.
 */
export const listedTokens: readonly ListedToken[] = Object.entries(chainMoney).flatMap(
  ([chain, { coin, decimals, tokens }]) => [
    { chain, symbol: coin, address: 'NATIVE', decimals },
    ...tokens.map((token) => ({ chain, ...token })),
  ],
)

/** Token keys write "native" in lower case. */
export function findToken(chain: string, contract: string) {
  // Any spelling of "native" is turned into the address under which a chain's own coin is listed.
  const address = /^native$/i.test(contract) ? 'NATIVE' : comparable(contract)
  return listedTokens.find(
    (token) => token.chain === chain && comparable(token.address) === address,
  )
}

export type TokenFacts = {
  symbol: string
  name: string
  decimals: number
  address: string
  verified: boolean
}

/** Returns the listed data of a token, or that of its contract. */
export async function readToken(
  service: Service,
  chain: string,
  contract: string,
): Promise<TokenFacts | null> {
  const listed = findToken(chain, contract)
  if (listed) {
    const { symbol, decimals, address } = listed
    return { symbol, decimals, address, name: coinBySymbol(symbol)?.name ?? symbol, verified: true }
  }
  // Other address formats and chains without a reader give null, without any contract being
  // called.
  const reader = isAddress(contract, { strict: false }) ? tokenReader(service, chain) : null
  if (!reader) return null
  const token = { address: contract as Hex, abi: erc20Abi }
  // The three calls run together, and one failure is enough to give null, so the facts are never
  // partly filled.
  try {
    const [symbol, name, decimals] = await Promise.all([
      reader.readContract({ ...token, functionName: 'symbol' }),
      reader.readContract({ ...token, functionName: 'name' }),
      reader.readContract({ ...token, functionName: 'decimals' }),
    ])
    if (!isDecimals(decimals)) return null
    // Symbol and name are whatever the contract claims, even those of a well-known token, hence
    // `verified: false`.
    return { symbol, name, decimals, address: contract, verified: false }
  } catch {
    return null // there is no token contract at this address
  }
}

/** Limits added tokens, because each balance request calls every contract. */
const MAX_ADDED = 200

type CustomToken = { chain: string; address: string; symbol: string; decimals: number }

/** Token lists of the local chains and the tokens users added themselves. */
export function tokens(service: Service) {
  const { app, db, accounts } = service
  // The primary key allows one row per user, chain and address, which lets adding a token again
  // replace the earlier entry.
  db.exec(`create table if not exists custom_tokens (
    user_id integer not null references users on delete cascade,
    chain text not null, address text not null, symbol text not null, decimals integer not null,
    logo_url text, primary key (user_id, chain, address))`)

  const customTokens = (userId: number) =>
    db.rows<CustomToken>`select chain, address, symbol, decimals from custom_tokens
      where user_id = ${userId}`.map((token) => {
      // Worked out on each read instead of stored, so it follows the current list of tokens.
      const verified = Boolean(findToken(token.chain, token.address))
      return { ...token, verified }
    })

  app.get(`${BASE}/tokens/all`, (request) => {
    const { userId } = accounts.session(request)
    return { list: [...listedTokens, ...customTokens(userId)] }
  })

  app.get(`${BASE}/tokens/list`, takes({ query: { chain: text() } }), (request) => {
    const { userId } = accounts.session(request)
    const chain = request.query.chain.toUpperCase()
    const all = [...listedTokens, ...customTokens(userId)]
    return { list: all.filter((token) => token.chain === chain) }
  })

  const newToken = takes({
    body: {
      chain: text(40),
      token_address: text(),
      symbol: text(32).min(1),
      decimals: whole(36),
      logo_url: maybe(text(2000)),
    },
  })
  app.post(`${BASE}/tokens/custom`, newToken, (request) => {
    const { userId } = accounts.session(request)
    const { chain, token_address: address, symbol, decimals, logo_url: logo } = request.body
    // The address format is checked just for chains in `chainMoney`. `Object.hasOwn` keeps
    // inherited names such as "constructor" from counting as chains.
    if (Object.hasOwn(chainMoney, chain) && !/^[\w:]{20,128}$/.test(address)) {
      throw new ServiceError(400, '合约地址格式不对', 'BAD_CONTRACT')
    }
    // A logo link that isn't http or https is stored as null, and the token is still added.
    db.run`insert or replace into custom_tokens
      values (${userId}, ${chain}, ${comparable(address)}, ${symbol}, ${decimals},
      ${logo && /^https?:/.test(logo) ? logo : null})`
    // Runs after the insert, so that the new token counts towards the limit too.
    keepNewest(db, 'custom_tokens', userId, MAX_ADDED)
  })

  return {
    /** Returns the balances of the tokens that the user added, also if they are 0. */
    async customHoldings(userId: number, address: string | undefined): Promise<Holding[]> {
      // The contracts are read at the same time. Each call catches its own error, since a single
      // rejection would otherwise lose all balances.
      const found = await Promise.all(
        customTokens(userId).map(async ({ chain, address: contract, symbol, decimals }) => {
          try {
            // Without an address there is no reader, so `units` stays undefined and the token is
            // returned with the amount "0".
            const reader = address ? tokenReader(service, chain) : null
            const units = await reader?.readContract({
              address: contract as Hex,
              abi: erc20Abi,
              functionName: 'balanceOf',
              args: [address as Hex],
            })
            // With 6 decimals, 1500000 units become "1.5".
            const amount = formatUnits(units ?? 0n, decimals)
            return [{ chain, symbol, decimals, amount, tokenAddress: contract }]
          } catch {
            return [] // unreadable tokens are left out
          }
        }),
      )
      // Unreadable tokens gave empty arrays, which disappear here.
      return found.flat()
    },
  }
}
