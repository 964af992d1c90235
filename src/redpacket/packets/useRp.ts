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
  /** When it was written, in milliseconds. */
  at: number
}

type Update = { packetId: number; status: string; grabbed: number; count: number }

/** A line about a red packet, to be shown over its conversation for a moment. */
type RpTip = { convId: number; text: string; at: number }

type RpStore = {
  /** What the service allows; null until it has answered. */
  config: RedpacketConfig | null
  configAt: number
  /** The live state of every packet whose card was on screen. */
  cards: Readonly<Record<number, RedpacketCardState>>
  balances: RedpacketBalance[]
  balanceUsd: number
  /** Held by withdrawals under way, and left out of `balanceUsd`. */
  lockedUsd: number
  /** Some balance has no price and is left out of `balanceUsd`. */
  balanceUnknown: boolean
  balancesLoaded: boolean
  /** The last try to read the balances failed. */
  balancesFailed: boolean
  tip: RpTip | null
  /** Never fails: what was known last stays. Asks at most once a minute unless forced. */
  loadConfig(force?: boolean): Promise<RedpacketConfig | null>
  /** Asks for the state of packets that may still change; with `anew`, of the others too. */
  ensureCards(ids: readonly number[], anew?: boolean): void
  /** Asks again for all that may have changed while there was no connection. */
  renewCards(): void
  applyUpdate(update: Update): void
  /** The user has grabbed a share: base units, and the same for reading. */
  markMine(packetId: number, amount: string, display: string): void
  /** Never fails: what was known last stays. */
  loadBalances(): Promise<void>
  setTip(tip: Omit<RpTip, 'at'> | null): void
}

const CONFIG_MS = 60_000
const BATCH_MS = 150
/** As many as the service answers at once. */
const BATCH_SIZE = 60

const waiting = new Set<number>()
let isBatchDue = false

export const useRp = create<RpStore>()((set, get) => {
  const setCard = (id: number, card: Omit<RedpacketCardState, 'at'>) =>
    set(({ cards }) => ({ cards: { ...cards, [id]: { ...card, at: Date.now() } } }))

  async function askForStates() {
    isBatchDue = false
    const ids = [...waiting].slice(0, BATCH_SIZE)
    if (!ids.length) return
    for (const id of ids) waiting.delete(id)
    const isSameSession = sessionGuard()
    const before = get().cards
    try {
      const { states = [] } = await Rp.states(ids)
      if (isSameSession()) set(({ cards }) => ({ cards: merged(cards, before, states) }))
    } catch {
      // The cards keep what they have until the connection is back.
      if (isSameSession()) for (const id of ids) waiting.add(id)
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
        const answer = await Rp.config()
        if (!isSameSession()) return null
        set({ config: answer, configAt: Date.now() })
      } catch {
        // The next caller asks again.
      }
      return get().config
    },

    ensureCards(ids, anew = false) {
      const { cards } = get()
      for (const id of ids) {
        const status = cards[id]?.status
        if (anew || !status || status === 'funding' || status === 'active') waiting.add(id)
      }
      if (!waiting.size || isBatchDue) return
      isBatchDue = true
      setTimeout(askForStates, BATCH_MS)
    },

    renewCards: () => get().ensureCards(Object.keys(get().cards).map(Number)),

    applyUpdate({ packetId, status, grabbed, count }) {
      const { mine, expiresAt } = get().cards[packetId] ?? {}
      setCard(packetId, { status, grabbed, count, mine, expiresAt })
    },

    markMine(packetId, amount, display) {
      const { status = 'active', grabbed = 0, count = 0, expiresAt } = get().cards[packetId] ?? {}
      const taken = count ? Math.min(grabbed + 1, count) : grabbed + 1
      setCard(packetId, { status, grabbed: taken, count, mine: { amount, display }, expiresAt })
      // The news of this very grab may have come before its answer, and then it counts twice.
      get().ensureCards([packetId])
      void get().loadBalances()
    },

    async loadBalances() {
      const isSameSession = sessionGuard()
      try {
        const answer = await Rp.balances()
        const { items = [], totalUsd = 0, lockedUsd = 0, unknownUsd = false } = answer
        if (!isSameSession()) return
        set({
          balances: items,
          balanceUsd: totalUsd,
          lockedUsd,
          balanceUnknown: unknownUsd,
          balancesFailed: false,
        })
      } catch {
        // Screens show what was known last.
        if (isSameSession()) set({ balancesFailed: true })
      }
      if (isSameSession()) set({ balancesLoaded: true })
    },

    setTip: (tip) => set({ tip: tip && { ...tip, at: Date.now() } }),
  }
})

/** A card that news reached while its state was asked for knows better than the answer. */
function merged(
  cards: RpStore['cards'],
  before: RpStore['cards'],
  states: readonly RedpacketState[],
): RpStore['cards'] {
  const at = Date.now()
  const answered = states.map(({ id, ...state }) => {
    const card = cards[id]
    if (!card || card === before[id]) return [id, { ...state, at }] as const
    return [id, { ...card, mine: state.mine ?? card.mine, expiresAt: state.expiresAt }] as const
  })
  return { ...cards, ...Object.fromEntries(answered) }
}

// Nothing of one account is left for the next.
useSession.subscribe(({ user }, before) => {
  if (user?.id === before.user?.id) return
  waiting.clear()
  useRp.setState(useRp.getInitialState(), true)
})

/** Whether a screen offers to send red packets. */
export const canSendPackets = (config: RedpacketConfig | null, scene: RedpacketScene): boolean =>
  !!config?.enabled && !!config.send && !!config.scenes?.[scene]

/** Takes the red-packet events of the chat and live-room sockets; false for every other one. */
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
