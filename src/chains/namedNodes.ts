/**
 * Parses the build setting for nodes, such as "ETH=https://one.example SOL=https://two.example". A chain can
 * have several: the later ones are used if the first one doesn't respond.
 */
export function namedNodes(text = ''): Map<string, string[]> {
  const nodes = new Map<string, string[]>()
  for (const entry of text.split(/\s+/).filter(Boolean)) {
    const [chain = '', ...address] = entry.split('=')
    nodes.set(chain, [...(nodes.get(chain) ?? []), address.join('=').replace(/\/$/, '')])
  }
  return nodes
}
