import { create } from 'zustand'
import { useSession } from '../../account/session'
import {
  type RedpacketBalance,
  type RedpacketConfig,
  type RedpacketScene,
  type RedpacketState,
  Rp,
} from '../../api/redpacket'
import { sessionGuard } from '../../api/sessionGuard'

export { rpErrText } from './errorTexts'

export type RedpacketCardState = Omit<RedpacketState, 'id' | 'status'> & {
  status: string
  /** Time of the message in milliseconds. */
  at: number
}

type Update = { packetId: number; status: string; grabbed: number; count: number }

/** A short message about a red packet, shown above its conversation. */
type RpTip = { convId: number; text: string; at: number }

type RpStore = {
  /** The service's configuration. Null until it is loaded. */
  config: RedpacketConfig | null
  configAt: number
  /** The state of all packets whose cards were visible. */
  cards: Readonly<Record<number, RedpacketCardState>>
  balances: RedpacketBalance[]
  balanceUsd: number
  /** Money in pending withdrawals, not included in `balanceUsd`. */
  lockedUsd: number
  /** Whether a balance without a price is missing from `balanceUsd`. */
  balanceUnknown: boolean
  balancesLoaded: boolean
  /** Whether the last request for the balances failed. */
  balancesFailed: boolean
  tip: RpTip | null
  /** Never throws and keeps the last configuration. Loads at most once a minute unless forced. */
  loadConfig(force?: boolean): Promise<RedpacketConfig | null>
  /** Loads the state of packets that can still change. `reloadAll` also reloads the others. */
  ensureCards(ids: readonly number[], reloadAll?: boolean): void
  /** Reloads everything that may have changed while the connection was lost. */
  renewCards(): void
  applyUpdate(update: Update): void
  /** Called after a claim, with the amount in base units and as text. */
  markMine(packetId: number, amount: string, display: string): void
  /** Never throws and keeps the last balances. */
  loadBalances(): Promise<void>
  setTip(tip: Omit<RpTip, 'at'> | null): void
}

const CONFIG_MS = 60_000
const BATCH_MS = 150
/** Maximum number of packets for each request. */
const BATCH_SIZE = 60

const pendingIds = new Set<number>()
let isBatchDue = false

export const useRp = create<RpStore>()((set, get) => {
  const setCard = (id: number, card: Omit<RedpacketCardState, 'at'>) =>
    set(({ cards }) => ({ cards: { ...cards, [id]: { ...card, at: Date.now() } } }))

  async function loadStates() {
    isBatchDue = false
    const ids = [...pendingIds].slice(0, BATCH_SIZE)
    if (!ids.length) return
    for (const id of ids) pendingIds.delete(id)
    const isSameSession = sessionGuard()
    const before = get().cards
    try {
      const { states = [] } = await Rp.states(ids)
      if (isSameSession()) set(({ cards }) => ({ cards: merged(cards, before, states) }))
    } catch {
      // Keep the last state until the connection is back.
      if (isSameSession()) for (const id of ids) pendingIds.add(id)
      return
    }
    get().ensureCards([])
  }

  return {
    config: null,
    configAt: 0,
    cards: {},
    balances: [],
    balanceUsd: 0,
    lockedUsd: 0,
    balanceUnknown: false,
    balancesLoaded: false,
    balancesFailed: false,
    tip: null,

    async loadConfig(force = false) {
      const { config, configAt } = get()
      if (config && !force && Date.now() - configAt < CONFIG_MS) return config
      const isSameSession = sessionGuard()
      try {
        const response = await Rp.config()
        if (!isSameSession()) return null
        set({ config: response, configAt: Date.now() })
      } catch {
        // Retried by the next call.
      }
      return get().config
    },

    ensureCards(ids, reloadAll = false) {
      const { cards } = get()
      for (const id of ids) {
        const status = cards[id]?.status
        if (reloadAll || !status || status === 'funding' || status === 'active') pendingIds.add(id)
      }
      if (!pendingIds.size || isBatchDue) return
      isBatchDue = true
      setTimeout(loadStates, BATCH_MS)
    },

    renewCards: () => get().ensureCards(Object.keys(get().cards).map(Number)),

    applyUpdate({ packetId, status, grabbed, count }) {
      const { mine, expiresAt } = get().cards[packetId] ?? {}
      setCard(packetId, { status, grabbed, count, mine, expiresAt })
    },

    markMine(packetId, amount, display) {
      const { status = 'active', grabbed = 0, count = 0, expiresAt } = get().cards[packetId] ?? {}
      const claimedCount = count ? Math.min(grabbed + 1, count) : grabbed + 1
      setCard(packetId, {
        status,
        grabbed: claimedCount,
        count,
        mine: { amount, display },
        expiresAt,
      })
      // The socket event for this claim may have arrived before the response. Don't count it twice.
      get().ensureCards([packetId])
      void get().loadBalances()
    },

    async loadBalances() {
      const isSameSession = sessionGuard()
      try {
        const response = await Rp.balances()
        const { items = [], totalUsd = 0, lockedUsd = 0, unknownUsd = false } = response
        if (!isSameSession()) return
        set({
          balances: items,
          balanceUsd: totalUsd,
          lockedUsd,
          balanceUnknown: unknownUsd,
          balancesFailed: false,
        })
      } catch {
        // Keep the last known balances.
        if (isSameSession()) set({ balancesFailed: true })
      }
      if (isSameSession()) set({ balancesLoaded: true })
    },

    setTip: (tip) => set({ tip: tip && { ...tip, at: Date.now() } }),
  }
})

/** Ignore the response for packets that a socket event has updated meanwhile. */
function merged(
  cards: RpStore['cards'],
  before: RpStore['cards'],
  states: readonly RedpacketState[],
): RpStore['cards'] {
  const at = Date.now()
  const updated = states.map(({ id, ...state }) => {
    const card = cards[id]
    if (!card || card === before[id]) return [id, { ...state, at }] as const
    return [id, { ...card, mine: state.mine ?? card.mine, expiresAt: state.expiresAt }] as const
  })
  return { ...cards, ...Object.fromEntries(updated) }
}

// Reset after a change of account.
useSession.subscribe(({ user }, before) => {
  if (user?.id === before.user?.id) return
  pendingIds.clear()
  useRp.setState(useRp.getInitialState(), true)
})

/** Returns whether red packets can be sent in this place. */
export const canSendPackets = (config: RedpacketConfig | null, scene: RedpacketScene): boolean =>
  !!config?.enabled && !!config.send && !!config.scenes?.[scene]

/** Handles red-packet events of the chat and live-room sockets. Returns false for other events. */
export function handleRpEvent(event: unknown): boolean {
  const { type, packetId, status, grabbed, count, convId, text } = Object(event)
  if (type === 'rp_update' && packetId != null) {
    useRp.getState().applyUpdate({
      packetId: Number(packetId),
      status: String(status),
      grabbed: Number(grabbed) || 0,
      count: Number(count) || 0,
    })
    return true
  }
  if (type === 'rp_tip' && text) {
    useRp.getState().setTip({ convId: Number(convId), text: String(text) })
    return true
  }
  return false
}
