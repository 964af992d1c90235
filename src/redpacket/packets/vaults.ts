import { chainSetting } from '../../chains/chainSetting'
import { normalAddress } from '../../chains/tokenKeys'
import { packetVaults } from '../../platform/settings'

/** The contracts that hold the money of red packets on a chain, as this build names them. */
const vaultsOn = (chain: string) => chainSetting(packetVaults, chain).map(normalAddress)

export const hasVault = (chain: string) => vaultsOn(chain).length > 0
export const isVault = (chain: string, address: string) =>
  vaultsOn(chain).includes(normalAddress(address))
