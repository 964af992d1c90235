/*
 * Takes each request of a site from arrival to reply. It first gathers the context of the request,
 * then looks up the method in the table of its chain family. Work that needs a signature requires
 * a wallet, a tab that is not being ignored and a connection, in that order, before it enters the
 * signing queue. Other methods are answered directly, and whatever is thrown on the way becomes an
 * error reply. All requests share the prompts, the queue and the throttle of one dispatcher.
 */
import { signMpc } from '../../account/keys/bridge'
import { useSession } from '../../account/session'
import { Usage } from '../../api/account'
import { Gas } from '../../api/wallet'
import { translated } from '../../i18n/i18n'
import { humanError } from '../../ui/humanError'
import { toast } from '../../ui/toast'
import { rememberSite } from '../approvals/askingSites'
import { dappHost } from '../catalogue'
import { connect, disconnect, isConnected, ownerOf, sharedAddresses } from '../connections'
import { CODES, type Family, failure, type ProviderRequest, type RequestingPage } from '../protocol'
import { connectionKeyOf, isTrustedDapp, originHostOf } from '../trustedHosts'
import { bitcoinRequests } from './bitcoinRequests'
import { createConnectPrompts } from './connectPrompts'
import { evmRequests, forwardRpc } from './evmRequests'
import { failureFor } from './failureFor'
import { createRequestThrottle } from './requestThrottle'
import { createSigningQueue, refusal } from './signingQueue'
import type { Confirm, FamilyRequests, Series, SiteRequest } from './signRequest'
import { solanaRequests, suiRequests } from './solanaAndSuiRequests'
import { tronRequests } from './tronRequests'

export type Browser = {
  /** The address that the browser was opened with. */
  openedUrl: string
  chain: string
  switchChain(key: string): void
}

const FAMILIES: Record<Family, FamilyRequests> = {
  evm: evmRequests,
  sol: solanaRequests,
  sui: suiRequests,
  trx: tronRequests,
  btc: bitcoinRequests,
}

/**
 * The method name comes from the site. A plain lookup would also find inherited members, so a
 * request named "toString" would return a function that is no handler.
 */
const ownEntry = <Value>(
  table: Readonly<Record<string, Value>>,
  name: string,
): Value | undefined => (Object.hasOwn(table, name) ? table[name] : undefined)

/** Answers the requests of sites. Error messages are Chinese source texts. */
export function createDispatcher(browser: () => Browser) {
  const { prompts, ask } = createConnectPrompts()
  const { queue, sign } = createSigningQueue(rememberSite)
  const throttle = createRequestThrottle(() =>
    toast(translated('这个网站一再请求,已暂时忽略。刷新页面后它可以再次请求。'), 4000),
  )
  // Asked once, when the dispatcher is created; all signing requests share this promise. Catching
  // here means that those who await it get null instead of an error.
  const gasStatus = Gas.status().catch(() => null) // then the user pays the fees

  async function handle(page: RequestingPage, request: ProviderRequest): Promise<void> {
    try {
      page.reply(request, null, await answerTo(page, request))
    } catch (error) {
      page.reply(request, failureFor(error))
    }
  }

  async function answerTo(page: RequestingPage, request: ProviderRequest): Promise<unknown> {
    const { family, method } = request
    const siteRequest = inContext(page, request)
    const { signing, series, plain } = FAMILIES[family]
    // A signing method has one sheet, so it is wrapped as a series that confirms once. Both kinds
    // then take the same path below.
    const prepare = ownEntry(signing, method)
    const work: Series | undefined = prepare
      ? async (signer, confirm) => confirm(await prepare(signer))
      : series && ownEntry(series, method)
    if (work) {
      const { user, wallet } = useSession.getState()
      if (!user || !wallet) throw new Error('请先创建钱包')
      // This comes before connect(), so an ignored tab is refused even if its site is already
      // connected.
      if (throttle.isIgnored(page.tab)) throw refusal()
      const asSigner = { ...siteRequest, userId: user.id, wallet, gasStatus }
      // Connect first. A site could otherwise test addresses, because requests for other accounts
      // fail at once.
      await siteRequest.connect()
      return sign(page, siteRequest.host, (confirm) =>
        work(asSigner, withReporting(confirm, siteRequest.chain)),
      )
    }
    const answer = ownEntry(plain, method)
    if (answer) return answer(siteRequest)
    // Only EVM has a fallback: methods missing from its tables are forwarded. In other families
    // they are an error.
    if (family === 'evm') return forwardRpc(siteRequest)
    throw new Error('该操作暂不支持')
  }

  /**
   * Captures wallet, network and keys at the time of the request, because the user may switch
   * meanwhile.
   */
  function inContext(page: RequestingPage, request: ProviderRequest): SiteRequest {
    const { method, params, vxIntent } = request
    const host = originHostOf(page.origin)
    const site = connectionKeyOf(page.origin)
    const isTrusted = !!host && isTrustedDapp(page.origin)
    const { wallet } = useSession.getState()
    const owner = ownerOf(wallet?.addresses)
    const shared = sharedAddresses(wallet)
    // A function rather than a value, so that each call sees the current connections. A trusted
    // site needs no stored connection, but still a wallet with an owner.
    const maySee = async () => !!owner && !!host && (isTrusted || (await isConnected(owner, site)))

    return {
      method,
      params,
      page,
      host,
      isTrusted,
      vxIntent: isTrusted ? vxIntent : null,
      chain: browser().chain,
      switchChain: browser().switchChain,
      invite() {
        const { user, openOnboarding } = useSession.getState()
        // Only visitors without an account are invited. Each invitation counts as a declined
        // answer for the throttle, so a page that keeps asking can end up ignored.
        if (user || throttle.isIgnored(page.tab)) return
        throttle.recordAnswer(page.tab, false)
        openOnboarding('create')
      },
      address: shared.evm ?? '',
      keys: signMpc(),
      t: translated,
      isConnected: maySee,
      disconnect: () => disconnect(owner, site),
      async connect() {
        const address = shared[request.family]
        const refused = failure(CODES.refused, '用户拒绝连接')
        if (!address || !host) throw refused
        // A site that may already see the address gets it without a prompt.
        if (await maySee()) return address
        // The order matters: for an ignored tab the condition is already met, so ask() is not
        // called and no prompt opens. The connection is stored only after the user agrees.
        if (throttle.isIgnored(page.tab) || !(await ask(host, shared, page))) throw refused
        await connect(owner, site)
        return address
      },
    }
  }

  /** Shows errors to the user and counts the request in the usage statistics. */
  const withReporting =
    (confirm: Confirm, chain: string): Confirm =>
    async (request) => {
      const { title, kind } = request
      // Runs after a success and after a real error, but not after a refusal. The result of the
      // call is not awaited, so statistics do not delay the answer.
      const countRequest = () => {
        const host = dappHost(browser().openedUrl)
        void Usage.dappCall({ dappHost: host, chain, method: title, kind })
      }
      try {
        const result = await confirm(request)
        countRequest()
        return result
      } catch (error) {
        // Anything can be thrown, even null or undefined. Object() turns it into an object, so
        // reading the code cannot fail. A refusal was the user's own choice and needs no message.
        if (Object(error).code === CODES.refused) throw error
        countRequest()
        toast(humanError(error), 4000)
        // Thrown again, so that handle() also tells the site about the failure.
        throw error
      }
    }

  return { handle, prompts, queue, throttle }
}
