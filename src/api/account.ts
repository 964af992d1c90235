import { readerId } from './readerId'
import { consumer, type Done, enc, query } from './service'
import type { TxRow } from './wallet'

type SignIn = { token: string; userId: number }

/** Either a completed sign-in or a temporary token for its next step. */
export type CodeCheck = Partial<SignIn> & {
  tempToken?: string
  hasAccount?: boolean
  hasWallet?: boolean
  /** A deleted account had wallets that its recovery code can still restore. */
  leftWallets?: boolean
}

export type Profile = { id?: number; email?: string; tier?: string }

export type OtpPurpose = 'login' | 'recovery_setup' | 'recovery_reset'

export const Auth = {
  otpBegin: (email: string, options?: { purpose?: OtpPurpose; lang?: string }) =>
    consumer.post<{ digits?: number }>(
      '/auth/email-otp',
      options?.purpose ? { email, purpose: options.purpose, lang: options.lang } : { email },
    ),
  otpVerify: (email: string, otp: string) =>
    consumer.post<CodeCheck>('/auth/verify-otp', { email, otp }),
  otpLogin: (tempToken: string) => consumer.post<SignIn>('/auth/otp-login', { tempToken }),
  me: () => consumer.get<Profile & { user?: Profile }>('/auth/me'),
  deleteAccount: () => consumer.delete('/auth/account'),
}

export type WalletAddress = {
  /** "EVM", "TRX", "SOL", "BTC", "BTC_TR" or "SUI". */
  family: string
  address: string
  /** Bitcoin "p2pkh", "p2sh", "p2wpkh" or "p2tr"; Solana "sol_0_0" or "sol_0". */
  subtype?: string
}

/** A wallet as the service lists it. */
export type ListedWallet = {
  id: number
  label: string
  /** "dkls23_2of3": a threshold wallet. "privatekey": keys or a phrase on the device. */
  scheme: 'dkls23_2of3' | 'privatekey'
  hd_index?: number
  /** Another name for the index in some responses, also as text. */
  hdIndex?: number | string
  /** By chain key or family. */
  addresses?: Record<string, string>
  addressList?: WalletAddress[]
  /** False while no recovery code covers the wallet. */
  backedUp?: boolean
  totalUsd?: number
  /** The same by address, if the service knows it: two wallets can share an address. */
  usdByAddress?: Record<string, number>
  /** Balance of its perpetuals account, which only devices with a session there can read. */
  perpsUsd?: number
  status?: string
}

export const Wallet = {
  list: () => consumer.get<{ list?: ListedWallet[] }>('/wallet/list'),
  rename: (change: { walletId: number; label: string }) => consumer.post('/wallet/rename', change),
  unprovenCount: () => consumer.get<{ count?: number | string }>('/wallet/address/unproven-count'),
}

/** Places where an account can hold money. */
export type MoneyPlace = 'wallets' | 'exchange' | 'packets' | 'campaigns' | 'payouts' | 'gas'

/** In dollars; null if unknown at the moment. */
export type HeldAt = { place: MoneyPlace; usd: number | null }

export const Money = {
  places: () => consumer.get<{ places?: HeldAt[] }>('/money'),
}

export const Recovery = {
  getPubkey: () => consumer.get<{ pubkey?: string | null }>('/recovery/pubkey'),
  rotate: (tempToken: string, pubkey: string) =>
    consumer.post('/recovery/pubkey/rotate', { tempToken, pubkey }),
}

export type SignedInDevice = {
  id: number | string
  device_name?: string
  name?: string
  device_platform?: string
  created_at?: string
  current?: boolean
}

export const Devices = {
  list: () => consumer.get<{ list?: SignedInDevice[] }>('/devices'),
  revoke: (id: SignedInDevice['id']) => consumer.delete(`/devices/${id}`),
}

export const Push = {
  registerDevice: (token: string, platform: string, locale?: string) =>
    consumer.post('/push/register-device', { token, platform, locale }),
}

type PushPrefs = Record<string, boolean>

export const Pref = {
  get: () => consumer.get<{ pushPrefs?: PushPrefs }>('/pref'),
  save: (change: { pushPrefs: PushPrefs }) => consumer.put('/pref', change),
}

type InboxBox = 'all' | 'tx' | 'security' | 'notice' | 'social'
export type UnreadBy = Record<Exclude<InboxBox, 'all'>, number>

export type InboxItem = {
  id: number
  box: Exclude<InboxBox, 'all'>
  /** Such as "tx.inflow", "security.new_device" or "social_like". */
  kind: string
  severity?: string
  title: string
  body?: string
  created_at: string
  is_read?: number
  link_url?: string
  data?: {
    direction?: 'in' | 'out'
    txHash?: string
    chain?: string
    postId?: number
    handle?: string
    /** Token whose price reached its target. */
    tokenKey?: string
    symbol?: string
    amount?: number | string
    /** Wallet that sent or received money. */
    walletId?: number
    walletName?: string
    /** The transaction as the history of that wallet shows it. */
    tx?: TxRow
  }
}

type InboxPage = {
  list?: InboxItem[]
  hasMore?: boolean
  unread?: number
  unreadBy?: UnreadBy
}

type InboxQuery = { box?: InboxBox; before?: number; limit?: number; lang?: string }

export const Notifications = {
  list: async ({ box = 'all', before, limit, lang }: InboxQuery = {}) =>
    consumer.get<InboxPage>(
      `/notifications${query({ box, before, limit, lang, reader: await readerId() })}`,
    ),
  read: async (id: number | 'all', box?: InboxBox) => {
    const params = { ...(id === 'all' && { box }), reader: await readerId() }
    return consumer.post(`/notifications/read/${id}${query(params)}`)
  },
}

export type Invitation = { code?: string; shareUrl?: string; stats?: { total?: number } }
export type Invitee = { email?: string; created_at?: string }

export const Invite = {
  me: () => consumer.get<Invitation>('/invite/me'),
  invitees: () => consumer.get<{ list?: Invitee[] }>('/invite/invitees'),
}

export type AirdropSeason = {
  code: string
  title?: string
  titleEn?: string
  phase?: string
  poolAmount?: number
  poolToken?: string
  poolChain?: string
  startsAt?: string | null
  endsAt?: string | null
  participants?: number
  /** The participants of a joint season. */
  joiners?: number
  me?: {
    reward?: number
    /** Address that received the reward. */
    address?: string
  }
}

export const Airdrop = {
  seasons: () => consumer.get<{ list?: AirdropSeason[] }>('/airdrop/seasons'),
}

export type ActivityItem = {
  id: number | string
  title?: string
  titleEn?: string
  description?: string
  descriptionEn?: string
  imageUrl?: string
  imageUrlEn?: string
  linkUrl?: string
}

export const Activities = {
  list: (platform: string) =>
    consumer.get<{ list?: ActivityItem[] }>(`/activities?platform=${platform}`),
}

export type HomeBanner = {
  id: number | string
  imageUrl: string
  imageUrlEn?: string
  /** "dapp", "external", "internal" or "none". */
  linkType?: string
  linkValue?: string
}

export const Banners = {
  list: () => consumer.get<{ list?: HomeBanner[] }>('/banners?v=2'),
}

export type ListedDapp = {
  id: string
  name: string
  url: string
  slogan?: string | null
  sloganEn?: string | null
  category?: string | null
  chains?: string[]
  logo?: string
  featured?: unknown
}

export const Dapps = {
  list: () => consumer.get<{ list?: ListedDapp[] }>('/dapps'),
}

/** Ignores errors: usage records are not important. */
const record = (path: string, body: object): Promise<Done | undefined> =>
  consumer.post(path, body).catch(() => undefined)

export const Usage = {
  swap: (swap: {
    provider: string
    fromChain: string
    toChain: string
    fromToken: string
    toToken: string
    amountInUsd?: number
    amountOutUsd?: number
    isCross: boolean
  }) => record('/swap-log', swap),
  dappCall: (call: {
    dappHost: string
    chain: string
    method: string
    kind: 'approval' | 'contract' | 'sign'
  }) => record('/dapp-call', call),
  dappOpen: (page: {
    dappHost: string
    url: string
    chain: string
    source: 'manual' | 'recent' | 'deeplink'
  }) => record('/dapp-open', page),
}

/** Marks the steps of the DApp browser for a debugger. Sends and stores nothing. */
export const Diag = {
  log(_tag: string, _details?: Record<string, unknown>): void {},
}

export type NewHongbao = {
  totalAmount: number
  slots: number
  mode: 'random' | 'equal'
  ttlHours: number
  newUsersOnly: boolean
  tgGroups: string[]
  xTargets: string[]
  requireInvite: boolean
  inviteMin: number
  inviteMode: 'registered' | 'qualified'
  inviteWindow: 'campaign'
}

/** A response with status 200 can still contain an error. */
type Verdict = { ok?: boolean; reason?: string; message?: string }

type HongbaoFunding = Verdict & {
  code?: string
  senderAddress?: string
  chain?: string
  token?: string
  tokenContract?: string
  tokenDecimals?: number
  escrowAddress?: string
}

export type HongbaoCampaign = {
  ok?: boolean
  code: string
  /** "draft", "funding", "active", "finished", "expired", "refunded" or "failed". */
  status: string
  endsAt?: string
  mode?: string
  totalAmount?: string | number
  token?: string
  slots?: number
  claimedSlots?: number
  claimedAmount?: string | number
  createdAt?: string
  isMine?: boolean
  /** The unclaimed rest, and the wallet that received it back. Only for the creator. */
  refund?: { amount: string; address: string | null } | false
  /** Name of the sender, if known. */
  from?: string | null
  mine?: {
    status?: string
    amount?: string | number
    /** Receiving address. Null until the user chooses a wallet, and missing if the service doesn't tell. */
    address?: string | null
    /** Delayed because the wallet was added to the account less than a day ago. */
    isWalletNew?: boolean
  } | null
  needTg?: boolean
  tgVerified?: boolean
  tgGroups?: string[]
  tgJoinLinks?: string[]
  needTwitter?: boolean
  xVerified?: boolean
  xTargets?: string[]
  xLinks?: string[]
  requireInvite?: boolean
  inviteDone?: boolean
  inviteProgress?: number
  inviteMin?: number
  inviteShareUrl?: string
  newUsersOnly?: boolean
  notNewUser?: boolean
}

export const Hongbao = {
  /** The unclaimed rest goes back to this payer, even if others paid too. */
  create: (campaign: NewHongbao & { payer: string }) =>
    consumer.post<HongbaoFunding>('/hongbao', campaign, 30_000),
  fund: (code: string, txHash: string) =>
    consumer.post<Verdict>(`/hongbao/${enc(code)}/fund`, { txHash }, 30_000),
  detail: async (code: string): Promise<HongbaoCampaign> => {
    // Not every service repeats the code in its response.
    const campaign = await consumer.get<Omit<HongbaoCampaign, 'code'>>(`/hongbao/${enc(code)}`)
    return { ...campaign, code }
  },
  /** Pays the share to the given wallet, unless that was added less than a day ago. */
  claim: (code: string, walletId?: number) =>
    consumer.post<Verdict & { status?: string }>(`/hongbao/${enc(code)}/claim`, { walletId }),
  verifyTwitter: (code: string, handle: string) =>
    consumer.post<Verdict>(`/hongbao/${enc(code)}/verify/twitter`, { handle }),
  tgStart: (code: string) =>
    consumer.post<Verdict & { token?: string; bot?: string }>(
      `/hongbao/${enc(code)}/verify/telegram/start`,
    ),
  tgStatus: (token: string) =>
    consumer.get<{ status?: string; message?: string }>(
      `/hongbao/verify/telegram/status${query({ token })}`,
    ),
  tgCheck: (groups: string[]) =>
    consumer.post<Verdict & { results?: { group: string; inGroup: boolean }[] }>(
      '/hongbao/tg-check',
      { groups },
      20_000,
    ),
  mine: () => consumer.get<{ list?: HongbaoCampaign[] }>('/hongbao/mine'),
}
