import { z } from 'zod'
import type { GroupSettings } from '../../src/api/im'
import { ServiceError } from '../errors'
import { amount, flag, list, maybe, name, text, whole } from '../fields'

export const groupToken = z
  .object({
    chain: text(40).transform((chain) => chain.toUpperCase()),
    contract: text(),
    symbol: text(40),
    decimals: whole(36).catch(0),
    min: maybe(amount.refine((least) => least !== '0' && least.length <= 30)),
  })
  .nullable()

/** Paid groups don't exist yet. */
export const joinMode = z.enum(['public', 'apply', 'token'])

const link = text(512).transform((url) => {
  if (z.url({ protocol: /^https?$/, hostname: z.regexes.domain }).safeParse(url).success) return url
  throw new ServiceError(400, '这不是一个网站的链接', 'BAD_LINK')
})

/** The name of a website is its domain, so that nobody can fake it. */
const dapp = z
  .object({ url: link })
  .transform(({ url }) => ({ name: new URL(url).hostname.replace(/^www\./, ''), url }))

/** The service adds the token's name and logo itself. */
const ticker = z.object({
  chain: text(40),
  contract: text(),
  symbol: text(40)
    .nullish()
    .transform((symbol) => symbol ?? ''),
})

/** Settings that the owner and admins can change. Missing fields stay unchanged. */
export const groupChanges = {
  title: name(32).optional(),
  intro: text(512).optional(),
  avatarUrl: text(1000).optional(),
  joinMode: joinMode.optional(),
  token: groupToken.optional(),
  announcement: text(2000).optional(),
  muteAll: flag.optional(),
  forbidAdd: flag.optional(),
  sceneSwap: flag.optional(),
  sceneDapp: dapp.nullish(),
  tickers: list(ticker, 10).optional(),
  aiEnabled: flag.optional(),
  aiQa: flag.optional(),
  aiModerate: flag.optional(),
  aiWelcome: text(500).nullish(),
} satisfies Record<keyof GroupSettings, z.ZodType>
