import { WalletKit, type WalletKitTypes } from '@reown/walletkit'
import { Core } from '@walletconnect/core'
import { buildApprovedNamespaces, getSdkError, parseUri } from '@walletconnect/utils'
import { chainTable } from '../../src/chains/chainTable'
import { wait } from '../../src/platform/durations'
import { serialQueue } from '../../src/platform/serialQueue'
import { relay } from '../nodes'
import { answerInApp } from './confirm'
import { AccountStorage } from './storage'

/** The numbers of the EVM chains that a DApp can ask for, each as in "eip155:1". */
const chains = new Map(
  chainTable.flatMap((chain) => (chain.chainId ? [[`eip155:${chain.chainId}`, chain.key]] : [])),
)

/** The app waits 40 seconds for a DApp's proposal. */
const PROPOSAL_MS = 30_000
const RETRY_MS = 2000
/** Of a request that does not say how long it waits. */
const LASTS_MS = 5 * 60_000

/** What a DApp may ask for. `eth_sign` is missing on purpose: nobody can see what it signs. */
const METHODS = [
  'personal_sign',
  'eth_signTypedData',
  'eth_signTypedData_v3',
  'eth_signTypedData_v4',
  'eth_sendTransaction',
  'eth_signTransaction',
  'wallet_sendCalls',
]
/** Nobody is asked about these, and asked again they may answer something else. */
const QUESTIONS = ['wallet_getCallsStatus', 'wallet_showCallsStatus', 'wallet_getCapabilities']

/** Whose keys answer for a pairing. */
type Signatory = { walletId: number; address: string }

type Proposal = WalletKitTypes.SessionProposal
type Request = Pick<WalletKitTypes.SessionRequest, 'id' | 'topic' | 'params'>
/** As long as the DApp may ask for it. */
type Answer = { until: number } & (
  | { result: unknown }
  | { error: { code: number; message: string; data?: string } }
)

export type Client = Awaited<ReturnType<typeof openClient>>

/** The pairings of one account, connected to the relay from now on. */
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
  // Even so it would tell its makers of every start.
  core.eventClient.init = async () => {}
  /** By session topic. */
  const signatories = (await storage.getItem<Record<string, Signatory>>('signatories')) ?? {}
  /** What was signed or refused, by request. */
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
  const isPending = (id: number) => kit.getPendingSessionRequests().some((one) => one.id === id)
  /** The one that the user sees. */
  let open: { id: number; topic: string; gone: AbortController } | undefined
  let isClosed = false
  const answering = serialQueue()
  const taken = new Set<number>()
  const take = (request: Request) => {
    if (taken.has(request.id)) return
    taken.add(request.id)
    answering(() => respond(request))
      .catch(() => undefined) // the DApp sees a time-out
      .then(() => void taken.delete(request.id))
  }
  kit.on('session_request', take)
  // Some may have come in while the client started.
  kit.getPendingSessionRequests().forEach(take)

  kit.on('session_delete', ({ topic }) => topic === open?.topic && open.gone.abort())
  kit.on('session_request_expire', ({ id }) => id === open?.id && open.gone.abort())

  async function respond(request: Request): Promise<void> {
    const { id, topic, params } = request
    if (!isPending(id)) return // it ran out while another one was shown
    // A DApp that has not heard the answer sends its request again: the same payment, not a second one.
    const key = `${topic} ${id}` // another DApp may use the same number
    const given = answers[key] ?? (await answerOf(request))
    if (!QUESTIONS.includes(params.request.method)) answers[key] = given
    const { until, ...answer } = given
    for (const old in answers) if (Number(answers[old]?.until) < Date.now()) delete answers[old]
    await storage.setItem('answers', answers)
    // After a restart the client no longer knows what it answers.
    core.history.set(topic, { id, jsonrpc: '2.0', method: 'wc_sessionRequest', params })
    const response = { id, jsonrpc: '2.0', ...answer }
    while (!isClosed && isPending(id)) {
      try {
        return await kit.respondSessionRequest({ topic, response })
      } catch {
        await wait(RETRY_MS)
      }
    }
  }

  async function answerOf({ id, topic, params }: Request): Promise<Answer> {
    const { request, chainId } = params
    const until = request.expiryTimestamp ? request.expiryTimestamp * 1000 : Date.now() + LASTS_MS
    const fails = (reason: Parameters<typeof getSdkError>[0]) => ({
      error: getSdkError(reason),
      until,
    })
    const session = kit.getActiveSessions()[topic]
    const signatory = signatories[topic]
    const chain = chains.get(chainId)
    if (!session || !signatory) return fails('UNAUTHORIZED_METHOD')
    if (!chain) return fails('UNSUPPORTED_CHAINS')
    if (![...METHODS, ...QUESTIONS].includes(request.method)) return fails('UNSUPPORTED_METHODS')

    open = { id, topic, gone: new AbortController() }
    const dapp = looksOf(session.peer.metadata)
    const asked = {
      ...signatory,
      dapp: dapp.name,
      url: dapp.url,
      chain,
      method: request.method,
      params: request.params,
      until,
    }
    const answer = await answerInApp(asked, open.gone.signal)
    open = undefined
    return answer ? { ...answer, until } : fails('USER_REJECTED')
  }

  return {
    async pair(uri: string, wallet: { id: number; addresses: Record<string, string> }) {
      const invalid = new Error('WalletConnect 链接无效,请在 dApp 上刷新二维码后重试')
      const { topic, symKey } = parseUri(uri)
      if (!topic || !symKey) throw invalid
      const proposed = new Promise<Proposal>((resolve, reject) => {
        const timer = setTimeout(() => {
          kit.off('session_proposal', take)
          reject(
            core.relayer.connected
              ? new Error('没有收到 dApp 的连接请求,请在 dApp 上刷新二维码后重试')
              : new Error('连不上 WalletConnect 服务,请稍后重试'),
          )
        }, PROPOSAL_MS)
        function take(proposal: Proposal) {
          if (proposal.params.pairingTopic !== topic) return
          clearTimeout(timer)
          kit.off('session_proposal', take)
          resolve(proposal)
        }
        kit.on('session_proposal', take)
      })
      // Pairing itself never ends while the relay cannot be reached.
      const paired = kit.pair({ uri }).catch(() => Promise.reject(invalid))
      const proposal = await Promise.race([proposed, paired.then(() => proposed)])
      const { id, params } = proposal
      const signatory = { walletId: wallet.id, address: wallet.addresses.EVM ?? '' }
      proposals.set(id, { proposal, signatory })
      const { name, url, icon } = looksOf(params.proposer.metadata)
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
          methods: [...METHODS, ...QUESTIONS],
          events: ['accountsChanged', 'chainChanged'],
          // In small letters: sites compare it with what they read from a signature.
          accounts: [...chains.keys()].map((chain) => `${chain}:${evmAddress.toLowerCase()}`),
        },
      }
      let namespaces: ReturnType<typeof buildApprovedNamespaces>
      try {
        namespaces = buildApprovedNamespaces({ proposal: proposal.params, supportedNamespaces })
        // Some sites wish for networks that nobody has, and take any.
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
        ...looksOf(metadata),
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

/** What a DApp says about itself. Some leave out half of it. */
function looksOf({ name, url, icons }: Partial<Proposal['params']['proposer']['metadata']>) {
  return { name: String(name || url || ''), url: String(url ?? ''), icon: String(icons?.[0] ?? '') }
}

/** Numbers of the EVM chains that a DApp names. */
function chainsOf({ params }: Proposal): number[] {
  const namespaces = [params.requiredNamespaces, params.optionalNamespaces]
  const ids = namespaces.flatMap((wanted) =>
    Object.entries(wanted ?? {}).flatMap(([key, { chains = [] }]) => [key, ...chains]),
  )
  return [...new Set(ids.filter((id) => /^eip155:\d+$/.test(id)).map((id) => Number(id.slice(7))))]
}
