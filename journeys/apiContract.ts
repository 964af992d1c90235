/*
 * Sits between the app in a Playwright browser and its service, and lets through only the requests
 * and response fields listed here. At load, the text tables become `contract`, a sorted list of
 * methods, path patterns and allowed field names, in which the name of a record is replaced by its
 * fields. `enforceApiContract` then intercepts API requests, looks up the first entry that fits,
 * fetches the real response and passes its JSON through `stripUnknownFields`. The tables are
 * parsed by splitting at line breaks and single spaces, so their layout is part of their syntax.
 */
import type { BrowserContext } from 'playwright-core'

/**
 * The API that every service must offer: each request with the fields of its response. Capitalised
 * names are the records below. "*" matches a path segment, or allows a response of any shape.
 */
const requests = `
GET /consumer/activities list id linkUrl title titleEn description descriptionEn imageUrl imageUrlEn
POST /consumer/address/precheck ok level reasons code message
GET /consumer/airdrop/seasons list Season
DELETE /consumer/auth/account
POST /consumer/auth/email-otp
POST /consumer/auth/logout
GET /consumer/auth/me user id email tier
POST /consumer/auth/otp-login token userId
POST /consumer/auth/verify-otp tempToken hasAccount hasWallet token userId
GET /consumer/banners list Banner
GET /consumer/chains chains Chain
GET /consumer/client-config *
GET /consumer/contacts list id name label address chain_family
POST /consumer/contacts list
DELETE /consumer/contacts/*
POST /consumer/dapp-call
POST /consumer/dapp-open
GET /consumer/dapps list id name url slogan sloganEn category chains logo featured
GET /consumer/devices list id device_name name device_platform created_at current
DELETE /consumer/devices/*
GET /consumer/discover/crypto-candles list t o h l c v
GET /consumer/discover/ohlc list t o h l c v
GET /consumer/discover/resolve kind symbol ticker chain contract image priceUsd change change24h high high24h low low24h vol vol24h mcap fdv rank swap tradeKey
GET /consumer/discover/search list TokenSearchHit
GET /consumer/discover/security/*/* summary items key status label value raw holders account address percent is_locked holder_count lp_holders certik score
GET /consumer/discover/token/*/* token data symbol tokenSymbol ticker name tokenName decimals address imageUrl logo_url logo logoUrl image icon priceUsd volume volume24hUsd mcap fdv pools change24h liquidityUsd poolAddress network
POST /consumer/gas/authorize ok authorizeId
POST /consumer/gas/deposit/record ok creditedUsd balanceUsd
GET /consumer/gas/ledger orders deposits
POST /consumer/gas/quote GasQuote ok mode code
POST /consumer/gas/settle
GET /consumer/gas/status GasStatus enabled chains chainsDetail available rechargeChains rechargeTokens
POST /consumer/hongbao ok reason message code senderAddress chain token tokenContract tokenDecimals escrowAddress
GET /consumer/hongbao/* ok status totalAmount slots claimedSlots claimedAmount token mode endsAt isMine mine amount needTwitter xVerified xTargets xLinks needTg tgVerified tgGroups tgJoinLinks requireInvite inviteMin inviteDone inviteProgress inviteShareUrl newUsersOnly notNewUser
POST /consumer/hongbao/*/claim ok status reason message
POST /consumer/hongbao/*/fund ok reason
POST /consumer/hongbao/*/verify/telegram/start ok token bot
POST /consumer/hongbao/*/verify/twitter ok reason message
GET /consumer/hongbao/mine list code status totalAmount slots claimedSlots claimedAmount token mode endsAt createdAt
POST /consumer/hongbao/tg-check ok results group inGroup reason message
GET /consumer/hongbao/verify/telegram/status status message
GET /consumer/invite/invitees list email created_at
GET /consumer/invite/me code shareUrl stats total
GET /consumer/market/prices *
GET /consumer/nft/list list Nft
GET /consumer/notifications list InboxItem hasMore unread unreadBy tx security notice social
POST /consumer/notifications/read/*
GET /consumer/pref pushPrefs
PUT /consumer/pref
POST /consumer/push/register-device
GET /consumer/recovery/pubkey pubkey
POST /consumer/recovery/pubkey/rotate
POST /consumer/rpc-detect ok result message
POST /consumer/swap-log amountInUsd
POST /consumer/swap/allowance allowance
GET /consumer/tokens/all list Token
POST /consumer/tokens/custom
GET /consumer/tokens/list list Token
GET /consumer/tx list total chain tx_hash direction category from_address to_address token_symbol amount_raw to_token_symbol to_amount_raw block_time created_at status legs symbol amount contract approve_token approve_spender approve_amount
POST /consumer/tx/record
GET /consumer/tx/status status confirmations
GET /consumer/wallet/address/unproven-count count
GET /consumer/wallet/balance balances chain symbol amount usd tokenAddress decimals logoUrl verified
GET /consumer/wallet/list list Wallet hd_index hdIndex
POST /consumer/wallet/rename
POST /im/block
GET /im/blocks blocked users UserBrief
POST /im/burn
GET /im/conversations conversations Conversation UserBrief
POST /im/conversations convId Conversation UserBrief
GET /im/conversations/* group GroupDetail burn
PATCH /im/conversations/*
POST /im/conversations/*/card
POST /im/conversations/*/clear
POST /im/conversations/*/invite added pending notEligible skipped
POST /im/conversations/*/join joined pending message
POST /im/conversations/*/leave
GET /im/conversations/*/lives lives GroupLive
GET /im/conversations/*/members members GroupMember
POST /im/conversations/*/members
POST /im/conversations/*/members/*
POST /im/conversations/*/mute
POST /im/conversations/*/pin
POST /im/conversations/*/remark
GET /im/conversations/*/requests requests JoinRequest
POST /im/conversations/*/requests/*
POST /im/conversations/*/retention
GET /im/friends friends UserBrief
POST /im/friends/request friended already
GET /im/friends/requests requests FriendRequest
POST /im/friends/requests/*
GET /im/friends/requests/count count
GET /im/friends/status status
GET /im/groups/by-code/* group convId title memberCount avatarUrl
GET /im/groups/official groups GroupSummary
GET /im/groups/recommended groups GroupSummary
GET /im/groups/search groups GroupSummary
GET /im/messages messages Message
POST /im/messages message Message
POST /im/read
POST /im/recall
POST /im/report
GET /im/shared-groups groups convId title memberCount avatarUrl
POST /im/typing
POST /im/unblock
POST /im/upload url
POST /im/upload-bin url
GET /live/config player PlayerConfig screen ScreenConfig
GET /live/media items MediaItem
DELETE /live/media/*
GET /live/media/* media MediaItem progress done total
PATCH /live/media/*
POST /live/media/*/complete media MediaItem
GET /live/media/consent agreed
POST /live/media/consent
POST /live/media/upload ok mediaId putUrl headers errKey
POST /live/media/url media MediaItem
GET /live/redpackets/* redpacket claims
POST /live/redpackets/*/claim ok amount
GET /live/rooms rooms LiveRoomInfo
POST /live/rooms room LiveRoomInfo seats LiveSeat rtc Rtc
GET /live/rooms/* room LiveRoomInfo seats LiveSeat online myRole screen ScreenShareState
PATCH /live/rooms/*
GET /live/rooms/*/banned banned LiveMember
POST /live/rooms/*/chatmute/*
DELETE /live/rooms/*/cohost/*
POST /live/rooms/*/cohost/*
POST /live/rooms/*/end
GET /live/rooms/*/group group convId title code isMember memberCount joinMode avatarUrl
POST /live/rooms/*/hand
GET /live/rooms/*/hands hands LiveMember
POST /live/rooms/*/hands/*/*
POST /live/rooms/*/invite/*
POST /live/rooms/*/join room LiveRoomInfo role micState rtc player serverNow main bgm screen ScreenShareState Rtc PlayerSnapshot MediaItem
POST /live/rooms/*/kick/*
POST /live/rooms/*/leave
GET /live/rooms/*/listeners listeners LiveMember
GET /live/rooms/*/messages messages LiveMessage
POST /live/rooms/*/messages message LiveMessage
POST /live/rooms/*/messages/*/hide
POST /live/rooms/*/mic micState
GET /live/rooms/*/player main bgm PlayerSnapshot serverNow MediaItem
POST /live/rooms/*/player/* snapshot PlayerSnapshot also MediaItem
POST /live/rooms/*/presenter/*
POST /live/rooms/*/reaction
POST /live/rooms/*/report
POST /live/rooms/*/screen/beat active
POST /live/rooms/*/screen/snap
POST /live/rooms/*/screen/start config ScreenConfig rtc screen ScreenShareState Rtc
POST /live/rooms/*/screen/stop
POST /live/rooms/*/screen/token rtc token expireAt
POST /live/rooms/*/screen/watch active snapper
POST /live/rooms/*/seats/*/mute
POST /live/rooms/*/seats/*/remove
POST /live/rooms/*/seats/leave
POST /live/rooms/*/seats/take
POST /live/rooms/*/token rtc Rtc
POST /live/rooms/*/transfer/*
POST /live/rooms/*/unban/*
GET /live/rooms/mine/history rooms LiveHistoryRoom
POST /live/schedules schedule LiveSchedule
DELETE /live/schedules/*
POST /live/schedules/*/remind
POST /live/schedules/*/start code
GET /live/schedules/mine schedules LiveSchedule
GET /live/schedules/upcoming schedules LiveSchedule
GET /live/time now
DELETE /radar/channel/follow
POST /radar/channel/follow
GET /radar/channels channels RadarChannel category following
GET /radar/feed items RadarSignal category RadarChannel
DELETE /radar/follow
POST /radar/follow
GET /radar/perp-stats stats funding openInterestUsd maxLeverage markPx oraclePx dayNtlVlm change24h
POST /radar/report
GET /radar/signal/* signal RadarSignal comments SocialComment
POST /radar/signal/*/comment commentCount
POST /radar/signal/*/like
POST /radar/signal/*/repost
GET /radar/smart-tokens list SmartTokenActivity tag
GET /radar/trader/* trader RadarTrader TraderStats events RadarSignal
GET /radar/traders items RadarTrader category
GET /rp/by-code/* packet Redpacket canGrab reason errKey message needApproval
POST /rp/claims claim RedpacketClaim
GET /rp/claims/* claim RedpacketClaim
POST /rp/claims/*/tx claim RedpacketClaim
GET /rp/claims/preflight enough unknown feeDisplay nativeSymbol
GET /rp/config RedpacketConfig
GET /rp/me/addresses addresses
GET /rp/me/balances items RedpacketBalance totalUsd unknownUsd
GET /rp/me/received items shareId packetId sender name scene blessing at display symbol best
GET /rp/me/sent items Redpacket
POST /rp/packets packet Redpacket pay RedpacketPayInstruction
GET /rp/packets/* packet Redpacket sender name avatar claims userId at amount best
POST /rp/packets/*/end packet Redpacket
POST /rp/packets/*/fund state packet Redpacket
POST /rp/packets/*/grab RedpacketGrab
POST /rp/packets/states states id status grabbed count mine amount display expiresAt
GET /social/alerts alerts SocialAlert
POST /social/alerts id
DELETE /social/alerts/*
POST /social/avatar url
POST /social/badges/lookup badges badge reason TrustBadge
POST /social/block
GET /social/feed list Post nextCursor UserBrief PostQuote
POST /social/follow
GET /social/leaderboard list LeaderboardRow kind window
GET /social/pnl/me PnlSummary
POST /social/post
GET /social/post/* post Post comments SocialComment UserBrief PostQuote
POST /social/post/*/comment
POST /social/post/*/like
POST /social/post/*/repost
GET /social/profile profile SocialProfile valuation ProfileValuation
PUT /social/profile profile SocialProfile ProfileValuation
GET /social/profile/* profile SocialProfile stats valuation ProfileStats ProfileValuation
GET /social/profile/*/* list UserBrief
GET /social/profile/*/trades list SocialTrade nextCursor filter
POST /social/report
GET /social/search/users users UserBrief
GET /social/token/*/trades list SocialTrade nextCursor
POST /social/unfollow
POST /swap/build built kind swapTransaction to data value gas routerAddress amountIn
POST /swap/quote ok routes route_id kind provider amountOutReadable priceImpact gasUsd feeUsd etaSec amountInUsd amountOutUsd recommended_route_id
GET /swap/status status substatus receiving txHash
GET /swap/tokens tokens name logo symbol address decimals isNative
`

/** Requests of the key pages. Online services handle them with the code in `service/keys`. */
const keyPageRequests = `
POST /consumer/device-link sessionId
GET /consumer/device-link/* payload
POST /consumer/device-link/*
POST /consumer/passkey/create token userId
POST /consumer/passkey/login token userId
POST /consumer/passkey/options challenge email userId passkeys
GET /consumer/recovery/boxes publicKey boxes walletId box note
POST /consumer/recovery/boxes
POST /consumer/recovery/next-boxes
GET /consumer/recovery/part/* publicKey part
POST /consumer/recovery/reclaim
POST /consumer/threshold/create walletId creation packet
POST /consumer/threshold/create/agree creation packet
POST /consumer/threshold/create/finish
GET /consumer/threshold/device-share/* share
POST /consumer/threshold/ecdsa packet
POST /consumer/threshold/ecdsa/finish packet
POST /consumer/threshold/eddsa packet
POST /consumer/threshold/taproot packet
POST /consumer/wallet/address/challenge challenge walletId
POST /consumer/wallet/private-key walletId
`

/**
 * Each line is a name, a colon with one space, and the fields with single spaces between them. The
 * fields are a flat list, because one set of names applies at every depth of a response. Names
 * inside nested objects must therefore be listed too, here or by the request. A record name inside
 * a record isn't replaced by its fields, so `GET /social/feed` names `Post`, `UserBrief` and
 * `PostQuote` side by side.
 */
const records = `
Rtc: appId channel token uid role expireAt
InboxItem: id box kind severity title body created_at is_read link_url data direction txHash chain postId handle symbol amount
Season: code title titleEn phase poolAmount poolToken poolChain startsAt endsAt participants joiners me reward
Banner: id imageUrl imageUrlEn linkType linkValue
Chain: cgId chainId color defaultTokens explorerUrl family group key logo name native rpcUrl short
Conversation: avatarUrl convId conversations lastMsgAt lastMsgPreview lastSeq muted myRole peer pinned remark title type unread
FriendRequest: avatarUrl displayName handle note requests userId
GasQuote: biz chain chargeUsd code estGasNative mode ok quote toAddress tokenAddress
GasStatus: address available balanceKvxUsd balanceStableUsd balanceUsd chains chainsDetail dailyFreeCount decimals depositAddress enabled freeLeft rechargeChains rechargeTokens status symbol
GroupDetail: aiEnabled aiModerate aiQa aiWelcome announcement avatarUrl burn chain code contract decimals forbidAdd group intro joinMode logo memberCount min muteAll muted myCard myRole name ownerId pinned remark retentionSec sceneDapp sceneSwap symbol tickers title token url
GroupLive: code hostAvatar hostName hostUserId lives title
GroupMember: avatarUrl card displayName handle members mutedUntil role userId
GroupSummary: avatarUrl code convId groups intro joined joinMode memberCount min symbol title token
JoinRequest: avatarUrl displayName handle note requests userId
LeaderboardRow: avatarUrl chain displayName handle list metric rank side symbol tokenKey tradeEventId userId verified
LiveHistoryRoom: code coverUrl durationSec hands messages participants redpacketClaims redpackets startedAt title
LiveMember: avatar name userId
LiveMessage: blessing content createdAt id kind packetId rp senderAvatar senderName symbol userId
LiveRoomInfo: announcement chain code contract coverUrl dapps endsAt groupId hostUserId id isOfficial joinMode logo micMode name online status symbol tickers title url
LiveSchedule: code hostAvatar hostUserId id remindCount reminded roomCode scheduledAt status title
LiveSeat: avatar canPresent chatMuted handRaised micState name role userId
MediaItem: aspect durationMs err id isLive kind pageBase pages status title url
Message: body clientMsgId convId createdAt id mentions moderated replyTo sender senderId seq text type
Nft: balance chain collection contract description family image name thumb tokenId tokenType transferHint transferable
PlayerConfig: audioMB enabled limits pdf pdfMB pdfPages player upload url video videoMB videoMaxKbps
PlayerSnapshot: anchorAt anchorPos controllerId intervalSec loop media rate slot state version
PnlSummary: avgCostUsd chain positions qty realizedPnlUsd symbol tokenKey totalRealizedUsd
Post: author avatarUrl chain code commentCount comments contract createdAt displayName ended handle id kind likeCount liked list live marketCapUsd pnlMasked post quote realizedPnlUsd redpacketId repostCount side symbol text tokenKey tradeEventId usdValue userId verified
PostQuote: author kind ref symbol text
ProfileStats: chain holdings holdingsMasked pnlMasked positionsCount qty symbol totalRealizedUsd
ProfileValuation: date holdingsCount totalValueUsd unrealizedPnlUsd usd valueSeries
RadarChannel: active category channels events24h following
RadarSignal: action amount blockTime category chain commentCount comments display events id items label likeCount liked pnlUsd priceUsd repostCount side signal sizeUsd socialAvatarUrl socialDisplay socialHandle symbol tokenKey trader
RadarTrader: address category chain display following id items label socialAvatarUrl socialDisplay socialHandle stats tradeCount trader traderId
Redpacket: amount blessing chain code createdAt decimals grabbedCount id isMine logo mine mode refundedAmount requirements scene shareCount status symbol token totalAmount
RedpacketBalance: available chain chainName claimEnabled decimals frozen id locked openClaim symbol tokenId usd
RedpacketClaim: address amount call chain claim data explorerTx id status to value voucher
RedpacketConfig: address chain chains decimals dm enabled expireOptions family feed grab group id live maxPacket minShare name nativeSymbol random scenes send symbol tokens withdraw
RedpacketGrab: amount decimals display isBest symbol
RedpacketPayInstruction: amount chain decimals pay symbol to token
ScreenConfig: beatSec config enabled fps guest height kbps low maxMinutes screen video width
ScreenShareState: active maxMinutes reason screen screenUid shareId startedAt userId
SmartTokenActivity: buyCount list netInflowUsd sellCount tag walletCount
SocialAlert: alerts createdAt enabled id kind label op symbol targetKey threshold
SocialComment: avatarUrl comments createdAt displayName handle id text userId verified
SocialProfile: avatarUrl bio displayName dm followerCount following followingCount handle holdings pnl privacy profile showAddress stats userId valuation verified
SocialTrade: author avatarUrl blockTime chain contract displayName handle id list marketCapUsd nextCursor official pnlMasked priceUsd realizedPnlUsd side symbol usdValue userId verified
Token: address chain contract decimals logo logoUrl logo_url name symbol tokenAddress token_address
TokenSearchHit: network tokenAddress baseSymbol name imageUrl liquidityUsd priceUsd change24h poolAddress
TraderStats: between0AndNegative50Cnt between0And500Cnt dailyPnl dt gt500Cnt logoUrl ltNegative50Cnt pnl profitRate realizedPnl realizedPnlPct source symbol tag tokenCount tokenDistribution tokenKey topEarningTokens txCount winRate
TrustBadge: badge badges reason
UserBrief: avatarUrl displayName handle official userId verified
Wallet: address addressList addresses backedUp family hdIndex hd_index id label musig2AggPubkey musig2ServerPubkey publicKey scheme status subtype totalUsd
`

/** Objects with data as keys, such as chains, tokens or message types. */
const MAPS = new Set([
  'addresses',
  'badges',
  'built',
  'chains',
  'chainsDetail',
  'depositAddress',
  'pushPrefs',
  'rechargeTokens',
])

/**
 * `trim` drops the line breaks next to the backticks. Without it, each table would start and end
 * with an empty line, and an empty request line would become an entry with no method and the
 * pattern `^$`. Blank lines inside a table aren't removed, so the tables can't use them for
 * grouping.
 */
const linesOf = (text: string) => text.trim().split('\n')
/**
 * Keeps the fields of a record as one string, which is split when a request names the record. If
 * two lines had the same name, the later one would silently win. This map must exist before
 * `contract`, whose callback reads it while the module loads.
 */
const recordOf = new Map(
  linesOf(records).map((line) => line.split(': ') as [name: string, fields: string]),
)
/**
 * From here on, both tables are treated alike. After the sort below, the order of their lines only
 * matters between entries with the same number of wildcards.
 */
const contract = [...linesOf(requests), ...linesOf(keyPageRequests)].map((line) => {
  // A request without fields, such as `POST /im/read`, gets an empty set of names. A successful
  // response like `{ ok: true }` then reaches the app as `{}`, so the app can rely on nothing but
  // its status.
  const [method = '', path = '', ...fields] = line.split(' ')
  const pattern = new RegExp(`^${path.replaceAll('*', '[^/]+')}$`)
  // A word that is no record name counts as a field itself. In `GET /social/alerts alerts
  // SocialAlert`, the first word stays and the second becomes the 10 fields of the record. These
  // 11 names include `alerts` twice, so the set below holds 10. A misspelt record name causes no
  // error: it is taken for a field, and the fields of the record are then missing from the
  // response.
  const names = fields.flatMap((field) => recordOf.get(field)?.split(' ') ?? field)
  return { method, pattern, names: new Set(names) }
})
// Exact paths must come before patterns that also match them.
contract.sort(
  (left, right) => left.pattern.source.split('+').length - right.pattern.source.split('+').length,
)

/** Removes null values and fields that aren't part of the contract. */
function stripUnknownFields(data: unknown, names: ReadonlySet<string>): unknown {
  // "*" turns the filter off for the whole response, including the removal of null. The other two
  // checks end the recursion at simple values. Null needs its own check, because its `typeof` is
  // also 'object' and `Object.entries` would throw on it. A null that is the whole body or an item
  // of an array is returned as it is; only fields with the value null disappear.
  if (names.has('*') || data === null || typeof data !== 'object') return data
  // Must come before `Object.entries`, which would treat the indexes "0", "1" and so on as field
  // names and drop every item. With the name `id` allowed, `[{ id: 1, x: 2 }]` becomes `[{ id: 1
  // }]`. The number and order of the items stay the same, and an object without any known field
  // stays in the list as `{}`.
  if (Array.isArray(data)) return data.map((item) => stripUnknownFields(item, names))
  // Only null is removed, while 0, false and empty strings are values that the app must receive.
  // For `GET /im/friends/requests/count`, `{ count: 0, since: null }` becomes `{ count: 0 }`.
  // Where the service sends null, the app therefore reads `undefined`.
  const kept = Object.entries(data).filter(([name, value]) => names.has(name) && value !== null)
  // The keys of a map are data and can't be in the contract, so its value is passed on whole, with
  // any null inside it. For `GET /consumer/pref`, `{ pushPrefs: { tx: true }, x: 1 }` becomes `{
  // pushPrefs: { tx: true } }`, although `tx` isn't an allowed name there. The name of the map
  // itself must still be allowed. If the same name holds an array, as `chains` may, it is a normal
  // list and its items are filtered.
  return Object.fromEntries(
    kept.map(([name, value]) => [
      name,
      MAPS.has(name) && !Array.isArray(value) ? value : stripUnknownFields(value, names),
    ]),
  )
}

/**
 * The fields that may remain when a request fails, whichever request it was. They replace the
 * names of its entry, so even a request with "*" has its errors filtered. An error with `{
 * message, details }` arrives as `{ message }`. When the app starts to read another field of
 * errors, that field must be added here, or it will be missing wherever this contract is enforced.
 */
const ERROR_FIELDS = new Set(['message', 'code', 'errKey', 'needJoin', 'needApproval'])

/** Limits the service to the API contract: other requests get 404, other fields are removed. */
export async function enforceApiContract(context: BrowserContext) {
  // The route belongs to the context, so it covers all pages in it, also those opened later. It
  // must be registered before the app sends its first request, because earlier ones would pass
  // unchecked. URLs without `/api/`, such as those of scripts, don't get here.
  await context.route('**/api/**', async (route) => {
    const request = route.request()
    // The pathname has neither host nor query, so parameters of a request don't affect which entry
    // it matches, and the contract says nothing about them.
    const { pathname } = new URL(request.url())
    // Reduces the path to the short form of the tables. From `/api/im/v1/im/messages`, the first
    // step makes `/im/v1/im/messages`. The second replaces `/im/v1/im` by its first segment, which
    // gives `/im/messages`. A path without `/v1/` as its second segment only loses `/api`.
    const path = pathname.replace(/^\/api/, '').replace(/^(\/\w+)\/v1\/\w+/, '$1')
    // Images have no JSON to filter, and reading them as such would replace them with null. This
    // must come before the lookup, which would answer 404 for the path of an image that isn't in
    // the tables. `fallback` hands the request to other matching routes, or to the network if
    // there are none.
    if (request.resourceType() === 'image') return route.fallback()
    const known = contract.find(
      ({ method, pattern }) => method === request.method() && pattern.test(path),
    )
    // The service never sees such a request, so a new request of the app fails here, even if the
    // service supports it, until a line is added to the tables.
    if (!known) return route.fulfill({ status: 404, json: { message: 'Not found' } })
    // Sends the request to the service, but leaves the response to this function instead of the
    // page. It rejects only when no response arrives. Error statuses such as 503 are normal
    // results and are handled below.
    const response = await route.fetch().catch(() => null)
    if (!response) return // The browser was closed.
    // An empty body, or one that isn't JSON, makes `json` reject. It then counts as null, which
    // passes through the filter unchanged, so the status of the response still reaches the app.
    const body = await response.json().catch(() => null)
    // `ok` means a status from 200 to 299. The fields in the tables describe only these responses.
    const json = stripUnknownFields(body, response.ok() ? known.names : ERROR_FIELDS)
    // Status and headers come from the real response and only the body is replaced, so the app
    // still sees a 503 as a 503.
    return route.fulfill({ response, json })
  })
}
