import { enc, query, rp } from './service'

// Amounts are whole numbers of base units as text, except `display` fields, which are for reading.

export type RedpacketRequirement =
  { type: 'follow'; userId: number } | { type: 'join_group'; convId: number }

export type RedpacketScene = 'dm' | 'group' | 'feed' | 'live'

export type Redpacket = {
  id: number
  code: string
  blessing?: string
  chain: string
  token: { symbol: string; decimals: number; logo?: string }
  mode: 'random' | 'equal'
  shareCount: number
  grabbedCount: number
  totalAmount: string
  refundedAmount?: string
  status: 'funding' | 'active' | 'finished' | 'expired' | 'ended' | 'failed'
  requirements?: RedpacketRequirement[]
  /** The user's own share. */
  mine?: { amount: string; isWithdrawn?: boolean } | null
  /** The user sent it. */
  isMine?: boolean
  scene?: RedpacketScene
  createdAt?: string
}

/** The transfer that fills a packet. */
export type RedpacketPayInstruction = {
  chain: string
  symbol: string
  to: string
  amount: string
  decimals: number
  /** Empty for the native coin. */
  token?: string
}

export type RedpacketToken = {
  id: number
  chain: string
  address?: string
  symbol: string
  decimals: number
  minShare: string
  maxPacket: string
}

export type RedpacketConfig = {
  enabled?: boolean
  send?: boolean
  grab?: boolean
  withdraw?: boolean
  random?: boolean
  scenes?: Partial<Record<RedpacketScene, boolean>>
  chains?: { chain: string; family: string; name: string; nativeSymbol: string }[]
  tokens?: RedpacketToken[]
}

export type NewRedpacket = {
  scene: RedpacketScene
  /** The conversation or the live room; null for the feed. */
  sceneId: number | null
  dmTargetId: number | null
  chain: string
  tokenId: number
  count: number
  blessing?: string
  requirements?: RedpacketRequirement[]
  /** Seconds. */
  expiresIn: number
} & ({ mode: 'equal'; shareAmount: string } | { mode: 'random'; totalAmount: string })

export type RedpacketGrab = {
  amount: string
  display: string
  decimals: number
  symbol: string
  isBest?: boolean
}

export type RedpacketState = {
  id: number
  status: Redpacket['status']
  grabbed: number
  count: number
  mine?: { amount: string; display: string } | null
  expiresAt?: string
}

export type RedpacketBalance = {
  tokenId: number
  symbol: string
  chain: string
  chainName?: string
  available: string
  /** Reserved for a pending withdrawal. */
  locked?: string
  decimals: number
  usd?: number | null
  claimEnabled?: boolean
  frozen?: boolean
  openClaim?: { id: number } | null
}

export type RedpacketClaim = {
  id: number
  /**
   * "review", "submitted", "confirmed", "expired", "rejected" or "signed". Withdrawals with another
   * status have a voucher that the app still has to send.
   */
  status: string
  chain: string
  address: string
  amount: string
  voucher?: { call: { to: string; data: string; value?: string } }
  failReason?: 'reverted' | 'dropped' | 'expired'
  explorerTx?: string
}

export type ReceivedShare = {
  shareId: number
  packetId: number
  sender?: { name?: string }
  scene?: RedpacketScene
  blessing?: string
  at: string
  display: string
  symbol: string
  best?: boolean
}

export type RedpacketClaimant = {
  userId: number
  name?: string
  avatarUrl?: string | null
  at: string
  amount: string
  best?: boolean
}

type Packet = { packet: Redpacket }
type Claim = { claim: RedpacketClaim }

export const Rp = {
  config: () => rp.get<RedpacketConfig>('/config'),
  create: (packet: NewRedpacket) =>
    rp.post<Packet & { pay: RedpacketPayInstruction }>('/packets', packet),
  /** Reports the transfer. In all states except "active" and "failed", the service is still checking. */
  fund: (id: number, txHash: string) =>
    rp.post<Packet & { state: string }>(`/packets/${id}/fund`, { txHash }),
  end: (id: number) => rp.post<Packet>(`/packets/${id}/end`, {}),
  /** `autoComplete` also joins the group or follows the sender, if the packet requires it. */
  grab: (id: number, options: { autoComplete: boolean }) =>
    rp.post<RedpacketGrab>(`/packets/${id}/grab`, options),
  detail: (id: number) =>
    rp.get<Packet & { sender?: { name?: string; avatar?: string }; claims?: RedpacketClaimant[] }>(
      `/packets/${id}`,
    ),
  /** Works without a session. */
  byCode: (code: string) =>
    rp.get<
      Packet & {
        sender?: { name?: string }
        canGrab?: boolean
        reason?: { errKey?: string; message?: string; needApproval?: boolean } | null
      }
    >(`/by-code/${enc(code)}`),
  /** At most 60 at once. */
  states: (ids: number[]) => rp.post<{ states?: RedpacketState[] }>('/packets/states', { ids }),

  balances: () =>
    rp.get<{
      items?: RedpacketBalance[]
      totalUsd?: number
      /** Reserved for pending withdrawals, and not included in `totalUsd`. */
      lockedUsd?: number
      unknownUsd?: boolean
    }>('/me/balances'),
  received: () => rp.get<{ items?: ReceivedShare[] }>('/me/received'),
  sent: () => rp.get<{ items?: Redpacket[] }>('/me/sent'),
  addresses: (chain: string, tokenId: number) =>
    rp.get<{
      addresses?: string[]
      /** Wallets added less than a day ago, which can't withdraw these amounts of the token yet. */
      tooNew?: string[]
    }>(`/me/addresses${query({ chain, tokenId })}`),

  claimPreflight: (tokenId: number, address: string) =>
    rp.get<{
      enough?: boolean
      unknown?: boolean
      /** Balance that the wallet needs for the fee, in the native coin. */
      feeDisplay?: string
      /** The usual fee in dollars. */
      feeUsd?: number
      nativeSymbol?: string
    }>(`/claims/preflight${query({ tokenId, address })}`),
  startClaim: (tokenId: number, address: string) => rp.post<Claim>('/claims', { tokenId, address }),
  claimTx: (id: number, txHash: string) => rp.post<Claim>(`/claims/${id}/tx`, { txHash }),
  claim: (id: number) => rp.get<Claim>(`/claims/${id}`),
}
