/*
 * Asks the configured Tron node for an account's resources and reduces the answer to available and
 * total amounts. Null means that the request failed, while zeros mean that the answer lacked the
 * fields.
 */
import { nodes } from '../../platform/settings'
import { fetchJson } from '../fetchJson'

export type TronResource = { avail: number; total: number }
type TronResources = { net: TronResource; energy: TronResource }

type Account = Partial<
  Record<
    'freeNetLimit' | 'NetLimit' | 'freeNetUsed' | 'NetUsed' | 'EnergyLimit' | 'EnergyUsed',
    number
  >
>

/**
 * Usage above the limit gives 0 available, not a negative number.
 */
const resource = (total: number, used: number) => ({ avail: Math.max(0, total - used), total })

/** Returns bandwidth and energy of a Tron account, or null if the node doesn't answer. */
export async function fetchTronResources(address: string): Promise<TronResources | null> {
  try {
    // `Object` turns a null answer into an empty object, so that destructuring it can't throw.
    const account = Object(
      await fetchJson(`${nodes.tron}/wallet/getaccountresource`, {
        body: { address, visible: true },
        timeoutMs: 9000,
      }),
    ) as Account
    const { freeNetLimit = 0, NetLimit = 0, freeNetUsed = 0, NetUsed = 0 } = account
    return {
      net: resource(freeNetLimit + NetLimit, freeNetUsed + NetUsed),
      energy: resource(account.EnergyLimit ?? 0, account.EnergyUsed ?? 0),
    }
  } catch {
    return null
  }
}
