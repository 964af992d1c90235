import { WalletKit, type WalletKitTypes } from '@reown/walletkit'
import { Core } from '@walletconnect/core'
import { buildApprovedNamespaces, getSdkError, parseUri } from '@walletconnect/utils'
import { chainTable } from '../../src/chains/chainTable'
import { MINUTE, wait } from '../../src/platform/durations'
import { serialQueue } from '../../src/platform/serialQueue'
import { relay } from '../nodes'
import { answerInApp } from './confirm'
import { AccountStorage } from './storage'

/** Maps IDs such as "eip155:1" to the keys of our chains. */
const chains = new Map(
  chainTable.flatMap((chain) => (chain.chainId ? [[`eip155:${chain.chainId}`, chain.key]] : [])),
)

/** Less than the 40 seconds that the app waits. */
const PROPOSAL_TIMEOUT_MS = 30_000
const RETRY_MS = 2000
/** For requests without an expiry. */
const DEFAULT_LIFETIME_MS = 5 * MINUTE

/** `eth_sign` is missing on purpose, because users can't see what it signs. */
const METHODS = [
  'personal_sign',
  'eth_signTypedData',
  'eth_signTypedData_v3',
  'eth_signTypedData_v4',
  'eth_sendTransaction',
  'eth_signTransaction',
  'wallet_sendCalls',
]
/** These need no confirmation. Their responses change, so they are never replayed. */
const READS = ['wallet_getCallsStatus', 'wallet_showCallsStatus', 'wallet_getCapabilities']

/** The wallet that a DApp is connected with. */
type Signatory = { walletId: number; address: string }

type Proposal = WalletKitTypes.SessionProposal
type Request = Pick<WalletKitTypes.SessionRequest, 'id' | 'topic' | 'params'>
/** Kept until the request expires, to replay it if the DApp repeats the request. */
type Answer = { until: number } & (
  | { result: unknown }
  | { error: { code: number; message: string; data?: string } }
)

export type Client = Awaited<ReturnType<typeof openClient>>

/** The WalletConnect client: connects to the relay and handles the pairings of one account. */
export async function openClient(userId: number, settings = relay) {
  const storage = new AccountStorage(userId)
  const core = new Core({
    projectId: settings.projectId,
    relayUrl: settings.url,
    storage,
    customStoragePrefix: String(userId),
    logger: 'silent',
    telemetryEnabled: false,
  })
  // Otherwise, it reports each start to its vendor in spite of `telemetryEnabled`.
  core.eventClient.init = async () => {}
  /** By the topic of the session. */
  const signatories = (await storage.getItem<Record<string, Signatory>>('signatories')) ?? {}
  /** By topic and request ID. */
  const answers = (await storage.getItem<Record<string, Answer>>('answers')) ?? {}
  const proposals = new Map<number, { proposal: Proposal; signatory: Signatory }>()

  const kit = await WalletKit.init({
    core,
    metadata: {
      name: 'Zelvian',
      description: 'Zelvian Wallet',
      url: globalThis.location?.origin ?? '',
      icons: [],
    },
  })
  const isPending = (id: number) =>
    kit.getPendingSessionRequests().some((request) => request.id === id)
  /** The request that is on screen. */
  let open: { id: number; topic: string; controller: AbortController } | undefined
  let isClosed = false
  const answering = serialQueue()
  const taken = new Set<number>()
  const enqueue = (request: Request) => {
    if (taken.has(request.id)) return
    taken.add(request.id)
    answering(() => respond(request))
      .catch(() => undefined) // the DApp reports a timeout
      .then(() => void taken.delete(request.id))
  }
  kit.on('session_request', enqueue)
  // Requests that arrived while the client started cause no event.
  kit.getPendingSessionRequests().forEach(enqueue)

  kit.on('session_delete', ({ topic }) => topic === open?.topic && open.controller.abort())
  kit.on('session_request_expire', ({ id }) => id === open?.id && open.controller.abort())

  async function respond(request: Request): Promise<void> {
    const { id, topic, params } = request
    if (!isPending(id)) return // expired while another request was on screen
    // A DApp repeats its request if the response was lost. That must not cause a second payment.
    const key = `${topic} ${id}` // several DApps may use the same ID
    const stored = answers[key] ?? (await answerOf(request))
    if (!READS.includes(params.request.method)) answers[key] = stored
    const { until, ...answer } = stored
    for (const old in answers) if (Number(answers[old]?.until) < Date.now()) delete answers[old]
    await storage.setItem('answers', answers)
    // The client loses its history at a restart, and can't respond without it.
    core.history.set(topic, { id, jsonrpc: '2.0', method: 'wc_sessionRequest', params })
    const response = { id, jsonrpc: '2.0', ...answer }
    while (!isClosed && isPending(id)) {
      try {
        await kit.respondSessionRequest({ topic, response })
        // Sessions end after seven days. Those in use go on.
        return void kit.extendSession({ topic }).catch(() => undefined)
      } catch {
        await wait(RETRY_MS)
      }
    }
  }

  async function answerOf({ id, topic, params }: Request): Promise<Answer> {
    const { request, chainId } = params
    const until = request.expiryTimestamp
      ? request.expiryTimestamp * 1000
      : Date.now() + DEFAULT_LIFETIME_MS
    const errorResponse = (reason: Parameters<typeof getSdkError>[0]) => ({
      error: getSdkError(reason),
      until,
    })
    const session = kit.getActiveSessions()[topic]
    const signatory = signatories[topic]
    const chain = chains.get(chainId)
    if (!session || !signatory) return errorResponse('UNAUTHORIZED_METHOD')
    if (!chain) return errorResponse('UNSUPPORTED_CHAINS')
    if (![...METHODS, ...READS].includes(request.method))
      return errorResponse('UNSUPPORTED_METHODS')

    open = { id, topic, controller: new AbortController() }
    const dapp = describeDapp(session.peer.metadata)
    const pairedRequest = {
      ...signatory,
      dapp: dapp.name,
      url: dapp.url,
      chain,
      method: request.method,
      params: request.params,
      until,
    }
    const answer = await answerInApp(pairedRequest, open.controller.signal)
    open = undefined
    return answer ? { ...answer, until } : errorResponse('USER_REJECTED')
  }

  return {
    async pair(uri: string, wallet: { id: number; addresses: Record<string, string> }) {
      const invalid = new Error('WalletConnect 链接无效,请在 dApp 上刷新二维码后重试')
      const { topic, symKey } = parseUri(uri)
      if (!topic || !symKey) throw invalid
      const proposed = new Promise<Proposal>((resolve, reject) => {
        const timer = setTimeout(() => {
          kit.off('session_proposal', showProposal)
          reject(
            core.relayer.connected
              ? new Error('没有收到 dApp 的连接请求,请在 dApp 上刷新二维码后重试')
              : new Error('连不上 WalletConnect 服务,请稍后重试'),
          )
        }, PROPOSAL_TIMEOUT_MS)
        function showProposal(proposal: Proposal) {
          if (proposal.params.pairingTopic !== topic) return
          clearTimeout(timer)
          kit.off('session_proposal', showProposal)
          resolve(proposal)
        }
        kit.on('session_proposal', showProposal)
      })
      // `pair` never settles while the relay is unreachable.
      const paired = kit.pair({ uri }).catch(() => Promise.reject(invalid))
      const proposal = await Promise.race([proposed, paired.then(() => proposed)])
      const { id, params } = proposal
      const signatory = { walletId: wallet.id, address: wallet.addresses.EVM ?? '' }
      proposals.set(id, { proposal, signatory })
      const { name, url, icon } = describeDapp(params.proposer.metadata)
      return {
        proposalId: id,
        dappName: name,
        dappUrl: url,
        dappIcon: icon,
        chains: chainsOf(proposal),
      }
    },

    async approve(proposalId: number, evmAddress: string): Promise<void> {
      const known = proposals.get(proposalId)
      if (!known) throw new Error('连接请求已失效,请重新扫码')
      const { proposal, signatory } = known
      if (signatory.address.toLowerCase() !== evmAddress.toLowerCase()) {
        throw new Error('钱包已切换,请重新扫码连接')
      }
      const supportedNamespaces = {
        eip155: {
          chains: [...chains.keys()],
          methods: [...METHODS, ...READS],
          events: ['accountsChanged', 'chainChanged'],
          // In lower case, because some sites compare it with the address that they recover from a signature.
          accounts: [...chains.keys()].map((chain) => `${chain}:${evmAddress.toLowerCase()}`),
        },
      }
      let namespaces: ReturnType<typeof buildApprovedNamespaces>
      try {
        namespaces = buildApprovedNamespaces({ proposal: proposal.params, supportedNamespaces })
        // Some sites propose unknown chains, but accept any.
        if (!namespaces.eip155?.accounts.length) namespaces = supportedNamespaces
      } catch {
        throw new Error('这个 dApp 需要的网络或功能暂不支持')
      }
      const { topic } = await kit.approveSession({ id: proposalId, namespaces })
      proposals.delete(proposalId)
      signatories[topic] = signatory
      await storage.setItem('signatories', signatories)
    },

    async reject(proposalId: number): Promise<void> {
      proposals.delete(proposalId)
      await kit.rejectSession({ id: proposalId, reason: getSdkError('USER_REJECTED') })
    },

    sessions: () =>
      Object.values(kit.getActiveSessions()).map(({ topic, peer: { metadata } }) => ({
        topic,
        ...describeDapp(metadata),
      })),

    async disconnect(topic: string): Promise<void> {
      await kit.disconnectSession({ topic, reason: getSdkError('USER_DISCONNECTED') })
      delete signatories[topic]
      await storage.setItem('signatories', signatories)
    },

    close() {
      isClosed = true
      return core.relayer.transportClose()
    },
  }
}

/** Returns the DApp's description of itself. Some DApps leave out fields. */
function describeDapp({ name, url, icons }: Partial<Proposal['params']['proposer']['metadata']>) {
  return { name: String(name || url || ''), url: String(url ?? ''), icon: String(icons?.[0] ?? '') }
}

/** Returns the IDs of the EVM chains that a DApp asks for. */
function chainsOf({ params }: Proposal): number[] {
  const namespaces = [params.requiredNamespaces, params.optionalNamespaces]
  const ids = namespaces.flatMap((namespace) =>
    Object.entries(namespace ?? {}).flatMap(([key, { chains = [] }]) => [key, ...chains]),
  )
  return [...new Set(ids.filter((id) => /^eip155:\d+$/.test(id)).map((id) => Number(id.slice(7))))]
}
