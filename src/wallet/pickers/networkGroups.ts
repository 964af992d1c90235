/*
 * Turns network keys into the titled sections of a network list, filtered by a search and without
 * empty sections.
 */
import { type ChainInfo, dispSym } from '../../chains/catalogue'
import { CHAIN_GROUPS } from '../../chains/chainTable'
import { CUSTOM_GROUP, type CustomNetwork, findNetwork } from './customNetworks'

const OTHER = '其他'

/**
 * Sets the order of the sections. A network whose group is missing here is left out of the result.
 */
const GROUPS = [...CHAIN_GROUPS, CUSTOM_GROUP, OTHER]

type NetworkEntry = { key: string; name: string; native: string }
type NetworkGroup = { title: string; entries: NetworkEntry[] }

/**
 * Groups the networks, including those that the user added. The search matches names, keys and
 * native coins.
 */
export function networkGroups(
  chains: readonly string[],
  custom: readonly CustomNetwork[],
  search = '',
): NetworkGroup[] {
  const query = search.trim().toLowerCase()
  const own = new Map<string, ChainInfo>(custom.map((network) => [network.key, network]))
  // The set drops a key that is in both lists and keeps its first position.
  const entries = [...new Set([...chains, ...own.keys()])]
    .map((key) => {
      // The caller's custom networks win over the catalogue; an unknown key ends up under `OTHER`
      // with its key as its name.
      const record = own.get(key) ?? findNetwork(key)
      const group = record?.group || OTHER
      return { key, name: record?.name || key, native: record?.native ?? '', group }
    })
    .filter(({ key, name, native }) =>
      [name, key, native, dispSym(native)].join(' ').toLowerCase().includes(query),
    )
  return GROUPS.map((title) => ({
    title,
    entries: entries.filter(({ group }) => group === title),
  })).filter((group) => group.entries.length > 0)
}
