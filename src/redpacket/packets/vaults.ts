import { chainSetting } from '../../chains/chainSetting'
import { normalAddress } from '../../chains/tokenKeys'
import { packetVaults } from '../../platform/settings'

/** The vault contracts that hold the money of red packets, as configured in this build. */
const vaultsOn = (chain: string) => chainSetting(packetVaults, chain).map(normalAddress)

export const hasVault = (chain: string) => vaultsOn(chain).length > 0
export const isVault = (chain: string, address: string) =>
  vaultsOn(chain).includes(normalAddress(address))
