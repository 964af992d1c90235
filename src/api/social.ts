/*
 * Describes the data of the social and radar services and turns calls into single HTTP requests.
 * `Social` and `Radar` fill in defaults and build the path, `query` leaves out missing options,
 * and `service.ts` adds the prefix and sends the request. Reads reject if there is no content,
 * whereas changes then resolve to `{}`, so a resolved change doesn't prove that a field such as
 * `url` is there. Nothing compares responses with the types at run time, so callers must expect
 * optional fields to be absent. No state is kept here: cursors and client IDs are the caller's to
 * hold.
 */
import { enc, query, radar, social } from './service'

/** A user as lists show them. */
export type UserBrief = {
  userId: number
  handle: string
  displayName?: string | null
  avatarUrl?: string | null
  verified?: boolean
  official?: boolean
}

/**
 * Part of the profile that is read, and sent back by `updateProfile`. An absent setting says
 * nothing about its value, so it must not be taken for "none", "hidden" or "off".
 */
export type SocialPrivacy = {
  holdings?: 'none' | 'who' | 'amount'
  pnl?: 'pct' | 'amount' | 'hidden'
  dm?: 'all' | 'following' | 'friends' | 'off'
}

export type SocialProfile = UserBrief & {
  bio?: string | null
  followerCount?: number
  followingCount?: number
  following?: boolean
  privacy?: SocialPrivacy
  showAddress?: boolean
}

export type ProfileStats = {
  /** Without a chain, the coin is on several. */
  holdings?: { symbol: string; chain?: string; qty?: number }[]
  holdingsMasked?: boolean
  pnlMasked?: boolean
  /**
   * Zero is a valid total, so compare with null and undefined instead of testing for truth.
   */
  totalRealizedUsd?: number | null
  /** Set if the amount in dollars is private; null if the percentage is private, too. */
  totalRealizedPct?: number | null
  positionsCount?: number
}

export type ProfileValuation = {
  totalValueUsd?: number | null
  /** Oldest first. */
  valueSeries?: { usd: number; date: string }[]
  unrealizedPnlUsd?: number | null
  holdingsCount?: number
}

/**
 * Shared by posts, leaderboard rows and radar signals. All fields are optional, since a post can
 * be written without a token.
 */
type TokenFields = {
  symbol?: string
  chain?: string
  /** A network, ":" and a contract address, or "perp:" and a market name. */
  tokenKey?: string
}

export type PostQuote = {
  kind: 'signal' | 'post'
  /** Null once the quoted item is gone. */
  ref?: number | null
  author?: string
  text?: string
  symbol?: string
}

/** The fields of a trade that its owner shares; see `describeTrade`. */
type SharedTrade = {
  /** "perp" for a perpetual future. */
  category?: string
  action?: string
  amount?: number
  priceUsd?: number
  usdValue?: number
  realizedPnlUsd?: number
  /** Percent. */
  realizedPnlPct?: number
  pnlMasked?: boolean
  marketCapUsd?: number
}

export type Post = TokenFields &
  SharedTrade & {
    /**
     * The ID that `getPost`, `like`, `comment` and `repost` take. `tradeEventId` is a separate
     * number and doesn't work in its place.
     */
    id: number
    kind: 'trade' | 'thesis' | 'official' | 'live'
    author: UserBrief
    text?: string
    side?: string
    contract?: string
    tradeEventId?: number
    quote?: PostQuote | null
    redpacketId?: number | null
    live?: { code: string; ended?: boolean } | null
    likeCount?: number
    commentCount?: number
    repostCount?: number
    liked?: boolean
    createdAt: string
  }

/**
 * The author's fields lie directly in the comment, not under `author` as in a post. So `id` is the
 * comment's and `userId` the author's.
 */
export type SocialComment = UserBrief & { id: number; text: string; createdAt: string }

export type SocialTrade = SharedTrade & {
  id: number
  author: UserBrief
  symbol: string
  side?: string
  chain?: string
  contract?: string
  blockTime: string
  /** For the user's own trades: the fields that others see. */
  shared?: SharedTrade
}

export type PnlSummary = {
  totalRealizedUsd?: number
  positions?: {
    tokenKey: string
    symbol: string
    chain: string
    /** Of a perpetual future. */
    side?: 'long' | 'short'
    qty: number
    avgCostUsd: number
    realizedPnlUsd?: number | null
  }[]
}

export type LeaderboardKind = 'pnl' | 'volume' | 'best'
export type LeaderboardWindow = '24h' | '7d' | '30d' | 'all'

export type LeaderboardRow = UserBrief &
  TokenFields & {
    rank: number
    metric: number
    category?: string
    action?: string
    side?: string
    tradeEventId?: number
  }

export type TrustBadge = { badge: string; reason?: string }

/**
 * One type for alerts of all kinds, so the fields that only some kinds have are optional.
 * `NewAlert` is stricter: it ties `op`, `threshold` and `symbol` to price alerts, and `label` to
 * the others. `targetKey` is a string in both, so a numeric ID must be converted first.
 */
export type SocialAlert = {
  id: number
  kind: 'price' | 'follow_trade' | 'radar_signal'
  targetKey: string
  op?: 'gte' | 'lte'
  threshold?: number
  symbol?: string
  label?: string | null
  /** The user whose trades trigger the alert. */
  handle?: string
  enabled?: boolean
  createdAt?: string
  /** Time of the last notification. */
  firedAt?: string
}

/** Price alerts have a token, all others the ID of a user or trader. */
export type NewAlert =
  | { kind: 'price'; targetKey: string; op: 'gte' | 'lte'; threshold: number; symbol: string }
  | { kind: 'follow_trade' | 'radar_signal'; targetKey: string; label: string }

export type ReportReason = 'spam' | 'scam' | 'abuse' | 'illegal' | 'other'

type Page<Item> = { list?: Item[]; nextCursor?: string | null }
/**
 * Accepts a `nextCursor` as it was received. Null, undefined and an empty string all leave the
 * parameter out, which makes the request the same as the one for the first page. A loop over pages
 * must therefore stop at a missing cursor, or it starts again from the top.
 */
type Cursor = string | null | undefined
type FeedQuery = Partial<Record<'cursor' | 'after', Cursor>> & {
  scope?: 'discover' | 'following'
  limit?: number
}
type BoardQuery = { kind?: LeaderboardKind; window?: LeaderboardWindow; limit?: number }

export const Social = {
  // Builds the query by hand, so an empty text is still sent as "?q=", whereas `query` would leave
  // it out.
  searchUsers: (text: string) =>
    social.get<{ users?: UserBrief[] }>(`/search/users?q=${enc(text)}`),
  profile: () => social.get<{ profile?: SocialProfile; valuation?: ProfileValuation }>('/profile'),
  /** Fails with code 40901 or status 409 if the handle is taken. */
  updateProfile: (changes: {
    displayName?: string | null
    bio?: string | null
    avatarUrl?: string
    handle?: string
    privacy?: SocialPrivacy
    showAddress?: boolean
  }) => social.put<{ profile?: SocialProfile }>('/profile', changes),
  // Allows 30 seconds, since the whole image travels in the body as a data URL. An empty response
  // resolves to `{}`, so check `url` before using it.
  uploadAvatar: (dataUrl: string) =>
    social.post<{ url?: string }>('/avatar', { data: dataUrl }, 30_000),
  getProfile: (handle: string) =>
    social.get<{
      profile?: SocialProfile
      stats?: ProfileStats
      valuation?: ProfileValuation
      /** The user's wallet address, if public. */
      address?: string
    }>(`/profile/${enc(handle)}`),
  // Pages by offset instead of a cursor: after the first 50 users, the next call passes 50. The
  // first page sends "?limit=50&offset=0", because `query` drops null and empty strings but keeps
  // zero.
  relations: (handle: string, rel: 'followers' | 'following', limit = 50, offset = 0) =>
    social.get<{ list?: (UserBrief & { bio?: string | null })[] }>(
      `/profile/${enc(handle)}/${rel}${query({ limit, offset })}`,
    ),
  // Hands the object on as the body. TypeScript accepts a variable with more fields here, such as
  // a `UserBrief`, and those fields would go along, so pass only the handle. The same goes for
  // `unfollow` and `block`.
  follow: (user: { handle: string }) => social.post('/follow', user),
  unfollow: (user: { handle: string }) => social.post('/unfollow', user),
  block: (user: { handle: string }) => social.post('/block', user),

  // Cursors bypass `query`, which would encode them twice: "a%3D" would become "a%253D". They are
  // appended with "&", which needs a "?" before them; the limit, a number, is never dropped and so
  // guarantees it. For example, `feed({ cursor: 'a%3D' })` requests
  // "/feed?scope=discover&limit=20&cursor=a%3D".
  feed: ({ scope = 'discover', limit = 20, cursor, after }: FeedQuery = {}) =>
    social.get<Page<Post> & { newest?: string | null }>(
      `/feed${query({ scope, limit })}${cursorParam('cursor', cursor)}${cursorParam('after', after)}`,
    ),
  getPost: (id: number) => social.get<{ post?: Post; comments?: SocialComment[] }>(`/post/${id}`),
  post: (fields: {
    text: string
    /**
     * Chosen by the caller, as in `comment` and `repost`; none is generated here.
     */
    clientId: string
    tokenKey?: string
    symbol?: string
    side?: string
    tradeEventId?: number
    redpacketId?: number
  }) => social.post('/post', fields),
  // Sends the desired state, not a toggle: `like(7)` sets the like and `like(7, false)` takes it
  // back, both at the same path.
  like: (id: number, on = true) => social.post(`/post/${id}/like`, { on }),
  comment: (id: number, text: string, clientId: string) =>
    social.post(`/post/${id}/comment`, { text, clientId }),
  // Spreading an empty string adds nothing, so a repost without words sends only `clientId` and no
  // empty `text`.
  repost: (id: number, text: string, clientId: string) =>
    social.post(`/post/${id}/repost`, { ...(text && { text }), clientId }),

  // Without arguments, requests "/leaderboard?kind=pnl&window=7d&limit=50". Inside the function,
  // `window` is the period and hides the global object of that name.
  leaderboard: ({ kind = 'pnl', window = '7d', limit = 50 }: BoardQuery = {}) =>
    social.get<{ list?: LeaderboardRow[] }>(`/leaderboard${query({ kind, window, limit })}`),
  pnlMe: () => social.get<PnlSummary>('/pnl/me'),
  /** Returns the badges by "chain:contract", in the spelling of the request. */
  badgesLookup: (items: { chain: string; contract: string }[]) =>
    social.post<{ badges?: Record<string, TrustBadge | undefined> }>('/badges/lookup', { items }),
  // The key contains ":" and must be encoded to stay one path segment: "perp:ABC" becomes
  // "perp%3AABC". Unlike in the feeds, the cursor passes through `query` and is encoded there, so
  // it must be given as received.
  tokenTrades: (tokenKey: string, cursor?: Cursor) =>
    social.get<Page<SocialTrade>>(`/token/${enc(tokenKey)}/trades${query({ limit: 30, cursor })}`),
  // Encodes its cursor in `query`, as `tokenTrades` does. A cursor is passed along with the filter
  // again, since a call without one falls back to "all".
  profileTrades: (
    handle: string,
    { filter = 'all', cursor }: { filter?: 'all' | 'token' | 'perp'; cursor?: Cursor } = {},
  ) =>
    social.get<Page<SocialTrade>>(
      `/profile/${enc(handle)}/trades${query({ filter, limit: 30, cursor })}`,
    ),

  alerts: () => social.get<{ alerts?: SocialAlert[] }>('/alerts'),
  /** A response without an ID means that no alert was created. */
  createAlert: (alert: NewAlert) => social.post<{ id?: number }>('/alerts', alert),
  delAlert: (id: number) => social.delete(`/alerts/${id}`),
  report: (report: { targetType: 'post' | 'user'; targetId: number; reason: ReportReason }) =>
    social.post('/report', report),
}

/** Feed cursors are already encoded for URLs. */
const cursorParam = (key: string, cursor: Cursor) => (cursor ? `&${key}=${cursor}` : '')

/**
 * The units differ: a `realizedPnlPct` of 60 means 60 percent, but a `winRate` of 60 percent is
 * 0.6. Multiply only the latter by 100 for display.
 */
export type TraderStats = {
  source?: string
  tag?: string
  realizedPnl?: number
  /** Percent. */
  realizedPnlPct?: number
  dailyPnl?: { dt: string; pnl?: number }[]
  /** A fraction. */
  winRate?: number
  txCount?: number
  tokenCount?: number
  tokenDistribution?: {
    gt500Cnt?: number
    between0And500Cnt?: number
    between0AndNegative50Cnt?: number
    ltNegative50Cnt?: number
  }
  topEarningTokens?: {
    tokenKey?: string
    symbol?: string
    logoUrl?: string
    realizedPnl?: number
    profitRate?: number
  }[]
}

export type RadarTrader = {
  id: number
  address?: string
  display?: string
  /** "kol" marks an opinion leader. */
  label?: string
  chain?: string
  category?: string
  tradeCount?: number
  following?: boolean
  socialHandle?: string
  socialDisplay?: string
  socialAvatarUrl?: string
  stats?: TraderStats
}

export type RadarSignal = TokenFields & {
  id: number
  category?: string
  side?: string
  action?: string
  sizeUsd?: number
  priceUsd?: number
  amount?: number
  pnlUsd?: number
  marketCapUsd?: number
  blockTime: string
  /** Absent in a trader's own list. */
  trader?: RadarTrader
  likeCount?: number
  commentCount?: number
  repostCount?: number
  liked?: boolean
}

/**
 * Has no ID. `followChannel` and `unfollowChannel` identify a channel by its `category`.
 */
export type RadarChannel = {
  category: string
  active?: number
  events24h?: number
  following?: boolean
}

export type SmartTokenActivity = {
  tag: string
  walletCount?: number
  buyCount?: number
  sellCount?: number
  netInflowUsd?: number
}

export type RadarPerpStats = {
  /** A fraction. */
  funding?: number
  openInterestUsd?: number
  maxLeverage?: number
  markPx?: number
  oraclePx?: number
  dayNtlVlm?: number
  /** Percent. */
  change24h?: number
}

type SignalQuery = { category?: string; scope?: string; limit?: number; cursor?: Cursor }
type TraderQuery = { category?: string; sort?: string; limit?: number }
type ActivityQuery = Partial<Record<'chain' | 'tokenKey', string>> & {
  tag?: 'smart_money' | 'kol'
  limit?: number
}

export const Radar = {
  // Treats cursors like `Social.feed`: they arrive encoded, and the limit ensures that a "?"
  // precedes them. A missing category is left out of the query.
  feed: ({ category, scope = 'all', limit = 20, cursor }: SignalQuery = {}) =>
    radar.get<{ items?: RadarSignal[]; nextCursor?: string | null }>(
      `/feed${query({ category, scope, limit })}${cursorParam('cursor', cursor)}`,
    ),
  traders: ({ category, sort = 'active', limit = 50 }: TraderQuery = {}) =>
    radar.get<{ items?: RadarTrader[] }>(`/traders${query({ category, sort, limit })}`),
  // The ID goes into the path without encoding, so a string must already be a valid path segment.
  // This also applies to `signal`.
  trader: (id: number | string) =>
    radar.get<{ trader?: RadarTrader; events?: RadarSignal[] }>(`/trader/${id}`),
  follow: (traderId: number) => radar.post('/follow', { traderId }),
  // Uses the same path as `follow`, with the method DELETE and the trader in the body. `Social`
  // has a path of its own for unfollowing.
  unfollow: (traderId: number) => radar.delete('/follow', { traderId }),
  channels: () => radar.get<{ channels?: RadarChannel[] }>('/channels'),
  followChannel: (category: string) => radar.post('/channel/follow', { category }),
  unfollowChannel: (category: string) => radar.delete('/channel/follow', { category }),
  signal: (id: number | string) =>
    radar.get<{ signal?: RadarSignal; comments?: SocialComment[] }>(`/signal/${id}`),
  like: (id: number, on = true) => radar.post(`/signal/${id}/like`, { on }),
  comment: (id: number, text: string, clientId: string) =>
    radar.post<{ commentCount?: number }>(`/signal/${id}/comment`, { text, clientId }),
  // Passes the fields on unchanged, whereas `Social.repost` drops an empty text. To send no words,
  // leave `take` out. The quoted text is required.
  repost: (
    id: number,
    fields: {
      clientId: string
      /** The user's own words. */
      take?: string
      symbol?: string
      tokenKey?: string
      quoteAuthor?: string
      quoteText: string
    },
  ) => radar.post(`/signal/${id}/repost`, fields),
  report: (report: { targetType: 'signal'; targetId: number; reason: ReportReason }) =>
    radar.post('/report', report),
  // Without arguments, requests "/smart-tokens?tag=smart_money&limit=30". `chain` and `tokenKey`
  // have no defaults and narrow the request only if given.
  smartTokens: ({ tag = 'smart_money', limit = 30, chain, tokenKey }: ActivityQuery = {}) =>
    radar.get<{ list?: SmartTokenActivity[] }>(
      `/smart-tokens${query({ tag, limit, chain, tokenKey })}`,
    ),
  // An empty symbol would vanish in `query` and leave a plain "/perp-stats", so pass a name.
  perpStats: (symbol: string) =>
    radar.get<{ stats?: RadarPerpStats }>(`/perp-stats${query({ symbol })}`),
}
