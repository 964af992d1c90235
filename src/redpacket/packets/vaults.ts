import { namedFor } from '../../chains/namedFor'
import { normalAddress } from '../../chains/tokenKeys'
import { packetVaults } from '../../platform/settings'

/** The contracts that hold the money of red packets on a chain, as this build names them. */
const vaultsOn = (chain: string) => namedFor(packetVaults, chain).map(normalAddress)

export const hasVault = (chain: string) => vaultsOn(chain).length > 0
export const isVault = (chain: string, address: string) =>
  vaultsOn(chain).includes(normalAddress(address))
