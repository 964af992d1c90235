import { useEffect, useRef, useState } from 'react'
import type { PairedRequest } from '../../../workers/walletconnect/confirm'
import { mpc2 } from '../../account/keys/bridge'
import { useSession } from '../../account/session'
import { useT } from '../../i18n/i18n'
import { humanError } from '../../ui/humanError'
import { toast } from '../../ui/toast'
import { ConfirmSheet } from '../requests/ConfirmSheet'
import { evmRequests } from '../requests/evmRequests'
import { createPatience } from '../requests/patience'
import type { AskedToSign, SignRequest } from '../requests/signRequest'
import { coinsOf } from '../requests/txFee'
import { originHostOf } from '../trustedHosts'

type Props = { request: PairedRequest; onAnswer(approved: boolean, fee?: number): void }

/** A linked site must not keep the user from everything else either. */
const patience = createPatience(() => {}) // it may ask again in a minute

/** The browser's own sheet for a DApp that was connected by link. The key page signs after the yes. */
export function PairedSheet({ request, onAnswer }: Props) {
  const t = useT()
  const [shown, setShown] = useState<SignRequest | null>(null)
  const [status, setStatus] = useState<'asking' | 'signing'>('asking')
  const latest = useRef({ t, onAnswer })
  latest.current = { t, onAnswer }
  const host = originHostOf(request.url) || request.dapp

  useEffect(() => {
    const { t, onAnswer } = latest.current
    if (patience.isOver(host)) return onAnswer(false)
    describe(request, t).then(setShown, (error) => {
      toast(humanError(error), 4000)
      onAnswer(false)
    })
  }, [request, host])

  const isAnswered = useRef(false)
  async function answer(agreed: boolean) {
    if (isAnswered.current) return // a second tap
    isAnswered.current = true
    setStatus('signing')
    patience.heard(host, agreed)
    onAnswer(agreed, agreed ? coinsOf(await shown?.tx?.fee) : undefined)
  }

  if (!shown) return null
  return <ConfirmSheet open={{ request: shown, host, status }} onAnswer={answer} />
}

async function describe(request: PairedRequest, t: (text: string) => string): Promise<SignRequest> {
  const { chain, address, method, params, url } = request
  const { user, wallets } = useSession.getState()
  const own = address.toLowerCase()
  const wallet = wallets.find(({ addresses }) => addresses?.EVM?.toLowerCase() === own)
  // Signing alone is shown like sending: whoever gets the signature can send it.
  const isUnsent = method === 'eth_signTransaction'
  const prepare = evmRequests.signing[isUnsent ? 'eth_sendTransaction' : method]
  if (!user || !wallet || !prepare) throw new Error('不支持该请求')

  const asked: AskedToSign = {
    method,
    params,
    // The key page answers the DApp.
    page: { origin: url, gone: new AbortController().signal, reply() {}, inject() {} },
    host: originHostOf(url),
    isTrusted: false,
    vxIntent: null,
    chain,
    address,
    t,
    isConnected: async () => true,
    connect: async () => address,
    disconnect: async () => {},
    switchChain() {},
    invite() {},
    keys: mpc2,
    userId: user.id,
    wallet,
    // The owner pays: nobody is asked to sponsor a DApp elsewhere.
    gasStatus: Promise.resolve(null),
  }
  const described = await prepare(asked)
  const source = t('通过 WalletConnect 连接,网址由对方填写,无法核实')
  return {
    ...described,
    title: isUnsent ? t('交易签名(不广播)') : described.title,
    rows: [...described.rows, { k: t('来源'), v: source, isSentence: true }],
  }
}
