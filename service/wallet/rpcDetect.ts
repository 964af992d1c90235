/*
 * Sends one `eth_chainId` question to the node a signed-in user names and passes on the
 * hexadecimal result. A host written as an IP address is checked before the request, a host name
 * while it is being resolved for the connection. The service's own nodes skip both checks.
 * Timeouts, refused addresses and answers that aren't valid JSON all end in the same failure
 * message.
 */
import { lookup } from 'node:dns'
import http from 'node:http'
import https from 'node:https'
import { BlockList, isIP, type LookupFunction } from 'node:net'
import type { Service } from '../context'
import { text } from '../fields'
import { takes } from '../requests'
import { BASE } from './base'

const TIMEOUT_MS = 8000
const MAX_ANSWER_LENGTH = 64 * 1024

const privateNetworks = new BlockList()
for (const [network, prefix] of [
  ['0.0.0.0', 8],
  ['10.0.0.0', 8],
  ['100.64.0.0', 10],
  ['127.0.0.0', 8],
  ['169.254.0.0', 16],
  ['172.16.0.0', 12],
  ['192.0.0.0', 24],
  ['192.168.0.0', 16],
  ['198.18.0.0', 15],
  ['224.0.0.0', 3],
] as const) {
  privateNetworks.addSubnet(network, prefix, 'ipv4')
  privateNetworks.addSubnet(`::ffff:${network}`, 96 + prefix, 'ipv6')
}
// Covers both :: and ::1, which differ only in the last bit.
privateNetworks.addSubnet('::', 127, 'ipv6')
privateNetworks.addSubnet('64:ff9b::', 96, 'ipv6')
privateNetworks.addSubnet('fc00::', 7, 'ipv6')
privateNetworks.addSubnet('fe80::', 10, 'ipv6')
privateNetworks.addSubnet('ff00::', 8, 'ipv6')

export const isPrivateAddress = (address: string) =>
  privateNetworks.check(address, isIP(address) === 6 ? 'ipv6' : 'ipv4')

/** SSRF protection: checks the address of the connection itself, so that DNS can't return another one afterwards. */
export const publicLookup: LookupFunction = (hostname, options, done) => {
  lookup(hostname, { ...options, all: true }, (error, addresses) => {
    if (error) return done(error, '')
    const [first] = addresses
    // One private address among several refuses the whole host, because with `all` the connection
    // may try each of them.
    if (!first || addresses.some(({ address }) => isPrivateAddress(address))) {
      return done(new Error('private address'), '')
    }
    return options.all ? done(null, addresses) : done(null, first.address, first.family)
  })
}

function ask(url: URL, guarded: boolean): Promise<string> {
  const question = JSON.stringify({ jsonrpc: '2.0', id: 1, method: 'eth_chainId', params: [] })
  return new Promise((resolve, reject) => {
    const request = (url.protocol === 'https:' ? https : http).request(
      url,
      {
        method: 'POST',
        headers: { 'content-type': 'application/json', 'content-length': question.length },
        signal: AbortSignal.timeout(TIMEOUT_MS),
        ...(guarded && { lookup: publicLookup }),
      },
      (answer) => {
        let text = ''
        answer.setEncoding('utf8')
        answer.on('data', (part: string) => {
          text += part
          // Rejects the promise as soon as the text passes the limit, so an endless answer can't
          // fill the memory until the timeout.
          if (text.length > MAX_ANSWER_LENGTH) request.destroy(new Error('response too long'))
        })
        answer.on('end', () => resolve(text))
        answer.on('error', reject)
      },
    )
    request.on('error', reject)
    request.end(question)
  })
}

/**
 * Asks a node for its chain ID, for browsers that CORS prevents from asking. Never connects to a
 * private host.
 */
export function rpcDetect({ app, accounts, origin }: Service) {
  app.post(`${BASE}/rpc-detect`, takes({ body: { rpc: text(2000) } }), async (request) => {
    accounts.session(request)
    const { rpc } = request.body
    const url = URL.canParse(rpc) ? new URL(rpc) : null
    if (!url || !/^https?:$/.test(url.protocol)) return { ok: false, message: 'RPC 地址格式无效' }
    const isOwnNode = url.origin === origin && url.pathname.startsWith('/chain/evm/')
    // `URL` keeps the brackets of an IPv6 host, as in [::1], and `isIP` would not recognize it
    // with them.
    const host = url.hostname.replace(/^\[|\]$/g, '')
    // Node doesn't call `lookup` for a host that already is an IP address, so `publicLookup` would
    // never see this one.
    if (!isOwnNode && isIP(host) && isPrivateAddress(host)) {
      return { ok: false, message: 'RPC 地址不可指向本机或内网' }
    }
    try {
      const { result } = JSON.parse(await ask(url, !isOwnNode))
      if (typeof result === 'string' && /^0x[0-9a-f]+$/i.test(result)) return { ok: true, result }
    } catch {
      // Reported below like other nodes without a chain ID.
    }
    return { ok: false, message: '这个地址没有节点应答,请检查 RPC 地址' }
  })
}
