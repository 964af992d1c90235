import { useEffect, useRef, useState } from 'react'
import { useStore } from 'zustand'
import type { PairedAnswer, PairedRequest } from '../../../workers/walletconnect/confirm'
import { mpc2, type SigningBridge } from '../../account/keys/bridge'
import { useSession } from '../../account/session'
import { dispSym } from '../../chains/catalogue'
import { translated, useT } from '../../i18n/i18n'
import { humanError } from '../../ui/humanError'
import { toast } from '../../ui/toast'
import { rememberSite } from '../approvals/askingSites'
import { CODES } from '../protocol'
import { ConfirmSheet } from '../requests/ConfirmSheet'
import { signTransaction } from '../requests/evmPayments'
import { evmRequests } from '../requests/evmRequests'
import { failureFor } from '../requests/failureFor'
import { createRequestThrottle } from '../requests/requestThrottle'
import { createSigningQueue, refusal } from '../requests/signingQueue'
import type { Confirm, SigningSiteRequest } from '../requests/signRequest'
import { originHostOf } from '../trustedHosts'

type Props = { request: PairedRequest; onAnswer(answer: PairedAnswer): void }

const throttle = createRequestThrottle(() =>
  toast(translated('这个网站一再请求,一分钟内会被忽略'), 4000),
)

/** Handles a WalletConnect request with the same sheet as for pages of the browser. */
export function PairedSheet({ request, onAnswer }: Props) {
  const t = useT()
  const [{ queue, sign }] = useState(() => createSigningQueue(rememberSite))
  const { open } = useStore(queue)
  const latest = useRef({ t, onAnswer })
  latest.current = { t, onAnswer }
  const host = originHostOf(request.url) || dispSym(request.dapp)

  useEffect(() => {
    const { t, onAnswer } = latest.current
    const controller = new AbortController()
    const confirm =
      (show: Confirm): Confirm =>
      (shown) => {
        const source = t('通过 WalletConnect 连接,网址由对方填写,无法核实')
        return show({
          ...shown,
          rows: [{ k: t('说明'), v: source, form: 'sentence' }, ...shown.rows],
        })
      }
    const answer = throttle.isIgnored(host)
      ? Promise.reject(refusal())
      : // Without a verified address, the sheet shows no icon of the site.
        sign({ signal: controller.signal, tab: host }, `${host} (WalletConnect)`, (show) =>
          answerTo(siteRequestOf(request, controller.signal, t), confirm(show)),
        )
    answer.then(
      (result) => onAnswer({ result }),
      (error) => {
        const { code, message, data } = failureFor(error)
        if (Object(error).code !== CODES.refused) toast(humanError(error), 4000)
        if (code === CODES.refused) return onAnswer(null)
        onAnswer({ error: { code, message, data: data ? JSON.stringify(data) : undefined } })
      },
    )
    return () => controller.abort()
  }, [request, host, sign])

  if (!open) return null
  return (
    <ConfirmSheet key={open.since} open={open} onAnswer={throttle.once(open.tab, open.answer)} />
  )
}

async function answerTo(siteRequest: SigningSiteRequest, confirm: Confirm): Promise<unknown> {
  const { method } = siteRequest
  const prepare = method === 'eth_signTransaction' ? signTransaction : evmRequests.signing[method]
  if (prepare) return confirm(await prepare(siteRequest))
  const answer = evmRequests.plain[method]
  return answer ? answer(siteRequest) : evmRequests.series?.[method]?.(siteRequest, confirm)
}

function siteRequestOf(request: PairedRequest, signal: AbortSignal, t: (text: string) => string) {
  const { walletId, address, url, until } = request
  const { user, wallets } = useSession.getState()
  const wallet = wallets.find(({ id }) => id === walletId)
  if (!user || !wallet) throw new Error('请重新连接钱包')
  // Pass the expiry on, so that nothing is signed after the site has reported a failure.
  const call: SigningBridge['call'] = (command, ...[args, ...more]) =>
    mpc2.call(command, ...([{ ...args, until }, ...more] as never))
  const siteRequest: SigningSiteRequest = {
    ...request,
    page: { origin: url, tab: url, signal, reply() {}, inject() {} },
    host: originHostOf(url),
    isLinked: true,
    isTrusted: false,
    vxIntent: null,
    t,
    isConnected: async () => true,
    connect: async () => address,
    disconnect: async () => {},
    switchChain() {},
    invite() {},
    keys: { call },
    userId: user.id,
    wallet,
    // The user pays the fee. Sponsorship is only for the browser.
    gasStatus: Promise.resolve(null),
  }
  return siteRequest
}
