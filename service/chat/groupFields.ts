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

/** Groups that cost something are still to come. */
export const joinMode = z.enum(['public', 'apply', 'token'])

const link = text(512).transform((url) => {
  if (z.url({ protocol: /^https?$/, hostname: z.regexes.domain }).safeParse(url).success) return url
  throw new ServiceError(400, '这不是一个网站的链接', 'BAD_LINK')
})

/** A site goes by its own name, not by one that somebody gave it. */
const dapp = z
  .object({ url: link })
  .transform(({ url }) => ({ name: new URL(url).hostname.replace(/^www\./, ''), url }))

/** What a token is called beside its symbol, and what it looks like, the service knows. */
const ticker = z.object({
  chain: text(40),
  contract: text(),
  symbol: text(40)
    .nullish()
    .transform((symbol) => symbol ?? ''),
})

/** Every setting that owner and admins may change; only those that were sent are there. */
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
