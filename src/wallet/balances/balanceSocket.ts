import { BASE } from '../../api/transport'

/** One changed holding, as the service pushes it. */
export type BalanceSocketMessage = {
  type: 'balance'
  chain: string
  symbol: string
  /** Missing or empty for the native coin. */
  tokenAddress?: string
  /** The new amount in whole units. */
  balanceRaw?: string | number
  balanceUsd?: string | number
  byAddress?: Record<string, string>
}

export type BalanceSubscription = {
  close(): void
  connected(): boolean
}

type Listener = {
  onMessage(message: BalanceSocketMessage): void
  /** The line is there: whatever happened before was not told over it. */
  onOpen?(): void
}

/** One connection for everybody who watches the same wallet. */
class Connection {
  readonly listeners = new Set<Listener>()
  private socket: WebSocket | null = null
  private timer: ReturnType<typeof setTimeout> | undefined
  private retries = 0
  closed = false

  constructor(
    readonly walletId: number,
    private readonly token: string | null | undefined,
  ) {
    this.connect()
  }

  get connected() {
    return this.socket?.readyState === 1
  }

  close() {
    this.closed = true
    clearTimeout(this.timer)
    try {
      this.socket?.close()
    } catch {
      // It never opened.
    }
    this.socket = null
  }

  private connect() {
    try {
      const socket = new WebSocket(socketUrl(this.walletId, this.token))
      this.socket = socket
      socket.onopen = () => {
        this.retries = 0
        this.tell((listener) => listener.onOpen?.())
      }
      socket.onmessage = ({ data }) => this.receive(data)
      socket.onclose = () => this.reconnectLater()
    } catch {
      this.reconnectLater()
    }
  }

  private reconnectLater() {
    if (this.closed) return
    const wait = Math.min(30_000, 1000 * 2 ** this.retries)
    this.retries++
    this.timer = setTimeout(() => this.connect(), wait)
  }

  private receive(frame: unknown) {
    // A frame that was on its way when the socket closed belongs to a wallet nobody looks at.
    if (this.closed) return
    const message = parse(frame)
    if (message?.type === 'balance') this.tell((listener) => listener.onMessage(message))
  }

  private tell(news: (listener: Listener) => void) {
    for (const listener of [...this.listeners]) {
      try {
        news(listener)
      } catch {
        // One listener's fault does not keep the news from the others.
      }
    }
  }
}

function parse(frame: unknown): BalanceSocketMessage | null {
  try {
    return JSON.parse(String(frame))
  } catch {
    return null
  }
}

function socketUrl(walletId: number, token?: string | null): string {
  const base = BASE.replace(/^http/, 'ws').replace(/\/+$/, '')
  const auth = token ? `&token=${encodeURIComponent(token)}` : ''
  return `${base}/v1/consumer/balance/subscribe?walletId=${walletId}${auth}`
}

let current: Connection | null = null

/**
 * Watches a wallet's balances. Everybody who watches the same wallet shares one connection; watching
 * another wallet ends the old one. It reconnects by itself until the last one leaves.
 */
export function openBalanceWs(
  walletId: number,
  token: string | null | undefined,
  onMessage: Listener['onMessage'],
  onOpen?: Listener['onOpen'],
): BalanceSubscription {
  if (!current || current.closed || current.walletId !== walletId) {
    current?.close()
    current = new Connection(walletId, token)
  }
  const connection = current
  // Two screens may hand over the same functions, and each leaves for itself.
  const listener = { onMessage, onOpen }
  connection.listeners.add(listener)
  return {
    close() {
      connection.listeners.delete(listener)
      if (connection.listeners.size > 0) return
      connection.close()
      if (current === connection) current = null
    },
    connected: () => connection.connected,
  }
}
