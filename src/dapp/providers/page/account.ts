import type { Family } from '../../protocol'

/** Returns the wallet's address if this site was connected when the page loaded. */
export function knownAddress(family: Family): string {
  const { known } = vxValues
  return (known?.origin === location.origin && known.addresses[family]) || ''
}

export type Account = {
  /** Empty if the page isn't connected. */
  readonly address: string
  /** Asks the user if necessary. With `silent`, returns an empty string instead. */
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
