/**
 * Nodes of other operators by chain, as a build names them: "ETH=https://one.example SOL=https://two.example".
 * Of several for one chain, the later ones are asked when the first does not answer.
 */
export function namedNodes(text = ''): Map<string, string[]> {
  const nodes = new Map<string, string[]>()
  for (const entry of text.split(/\s+/).filter(Boolean)) {
    const [chain = '', ...address] = entry.split('=')
    nodes.set(chain, [...(nodes.get(chain) ?? []), address.join('=').replace(/\/$/, '')])
  }
  return nodes
}
