import type { Family } from '../../protocol'

/** The wallet's address, as far as this page may see it from the start. */
export function knownAddress(family: Family): string {
  const { known } = vxValues
  return (known?.origin === location.origin && known.addresses[family]) || ''
}

export type Account = {
  /** Empty until the page is connected. */
  readonly address: string
  /** Asks the user where needed. A silent call asks nobody, and may stay without an address. */
  connect(silent?: boolean): Promise<string>
}

type Post = (method: string, params: unknown) => Promise<unknown>

export function openAccount(family: Family, post: Post): Account {
  let address = knownAddress(family)
  return {
    get address() {
      return address
    },
    async connect(silent = false) {
      address ||= String(await post('connect', { silent }))
      return address
    },
  }
}
