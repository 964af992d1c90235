import { StackActions, useNavigation } from '@react-navigation/native'
import { useRef, useState } from 'react'
import { useSession } from '../../account/session'
import { Hongbao, type HongbaoFunding, type NewHongbao } from '../../api/account'
import { addressOn } from '../../chains/addressOn'
import type { RouteParams } from '../../navigation/routes'
import { humanError, localizeMsg } from '../../ui/humanError'
import { sendTransfer } from '../../wallet/send/sendTransfer'
import { creationRefusal } from './refusals'

type Begun = { request: string; funding: HongbaoFunding }

/** Creates a campaign and fills its pot from the active wallet, then shows its page. */
export function useCreation() {
  const navigation = useNavigation()
  const [phase, setPhase] = useState<'idle' | 'creating' | 'funding'>('idle')
  const [error, setError] = useState('')
  const begun = useRef<Begun | null>(null)
  // A second tap may come before the first one has drawn the button as busy.
  const running = useRef(false)

  const showPage = (params: RouteParams['ClaimHongbao']) =>
    navigation.dispatch(StackActions.replace('ClaimHongbao', params))

  /**
   * After a failure the same campaign goes on. Its payment may have got through although the answer
   * did not: then it is not paid again.
   */
  async function prepare(request: NewHongbao) {
    const text = JSON.stringify(request)
    const earlier = begun.current
    if (earlier?.request === text) {
      const { status } = await Hongbao.detail(earlier.funding.code ?? '')
      if (status === 'active') return { funding: earlier.funding, isPaid: true }
      if (status === 'funding' || status === 'draft') {
        return { funding: earlier.funding, isPaid: false }
      }
    }
    const funding = await Hongbao.create(request)
    if (funding.ok) begun.current = { request: text, funding }
    return { funding, isPaid: false }
  }

  /** Answers what is wrong, or nothing when the campaign's page is open. */
  async function carryOut(request: NewHongbao, amount: string): Promise<string | undefined> {
    const { user, wallet, ensureShareChecked } = useSession.getState()
    if (!user || !wallet) return '钱包未就绪,请稍候重试'
    if ((await ensureShareChecked(wallet.id)) === false) {
      return '本设备未持有该钱包的密钥分片,无法转账,请先恢复钱包。'
    }
    const { funding, isPaid } = await prepare(request)
    const { ok, code, chain, token, escrowAddress, senderAddress, tokenContract } = funding
    if (!ok || !code || !chain || !token || !escrowAddress) return creationRefusal(funding)
    if (isPaid) {
      showPage({ code, justCreated: true })
      return undefined
    }
    const from = addressOn(wallet, chain)
    if (senderAddress && senderAddress.toLowerCase() !== from.toLowerCase()) {
      return '请切换到主钱包后再发红包(入池地址需与创建者一致)'
    }

    setPhase('funding')
    const { hash } = await sendTransfer(
      {
        userId: user.id,
        wallet,
        asset: {
          chain,
          symbol: token,
          tokenAddress: tokenContract ?? '',
          decimals: funding.tokenDecimals,
        },
        to: escrowAddress,
        amount,
        from,
      },
      () => {},
    )
    // The money has left: from here on the campaign's page sees to the rest.
    const report = await Hongbao.fund(code, hash).catch(() => null)
    const pendingFundTx = report?.ok ? undefined : hash
    showPage({ code, justCreated: true, pendingFundTx })
    return undefined
  }

  async function create(request: NewHongbao, amount: string) {
    if (running.current) return
    running.current = true
    setError('')
    setPhase('creating')
    try {
      setError(localizeMsg((await carryOut(request, amount)) ?? ''))
    } catch (failure) {
      setError(humanError(failure))
    } finally {
      running.current = false
      setPhase('idle')
    }
  }

  return { phase, error, setError, create }
}
