import { StackActions, useNavigation } from '@react-navigation/native'
import { useRef, useState } from 'react'
import { useSession } from '../../account/session'
import { Hongbao, type NewHongbao } from '../../api/account'
import { addressOn } from '../../chains/addressOn'
import { toBaseUnits } from '../../format/amounts'
import { humanError, localizeMsg } from '../../ui/humanError'
import type { Signer } from '../packets/signing'
import { payIn } from '../payIn'
import { creationRefusal } from './refusals'
import { POT } from './state'

/** Creates a campaign and fills its pot from the active wallet, then shows its page. */
export function useCreation() {
  const navigation = useNavigation()
  const [phase, setPhase] = useState<'idle' | 'creating' | 'funding'>('idle')
  const [error, setError] = useState('')
  // A second tap may come before the first one has drawn the button as busy.
  const running = useRef(false)

  async function begin(request: NewHongbao, amount: string, { wallet }: Signer) {
    const answer = await Hongbao.create(request)
    const { ok, code, chain, token, escrowAddress, senderAddress, tokenContract } = answer
    if (!ok || !code || !chain || !token || !escrowAddress) throw refusal(creationRefusal(answer))
    if (chain !== POT.chain || token !== POT.token) throw refusal('代币信息前后不一致,没有签名')
    const payer = addressOn(wallet, chain)
    if (senderAddress && senderAddress.toLowerCase() !== payer.toLowerCase()) {
      throw refusal('请切换到主钱包后再发红包(入池地址需与创建者一致)')
    }
    setPhase('funding')
    const decimals = answer.tokenDecimals ?? 18
    const pay = {
      chain,
      symbol: token,
      to: escrowAddress,
      amount: String(toBaseUnits(amount, decimals)),
      decimals,
      token: tokenContract,
    }
    return { pot: code, pay, since: 0 } // its pot is its own
  }

  async function carryOut(request: NewHongbao, amount: string, signer: Signer) {
    const { pot, txHash, seen } = await payIn(signer, {
      kind: 'campaign',
      // Where the service expects the payer who created it, another wallet needs another campaign.
      request: { ...request, amount, walletId: signer.wallet.id },
      create: () => begin(request, amount, signer),
      look: async (code) => {
        setPhase('funding')
        const { ok, status } = await Hongbao.detail(code)
        if (!ok || status === 'failed') return 'gone'
        return status === 'funding' || status === 'draft' ? 'unpaid' : 'paid'
      },
    })
    // The money has left: from here on the campaign's page sees to the rest.
    const isReported = !txHash || (await Hongbao.fund(pot, txHash).catch(() => ({ ok: false }))).ok
    if (!navigation.isFocused()) return
    await seen()
    const pendingFundTx = isReported ? undefined : txHash
    const params = { code: pot, justCreated: true, pendingFundTx }
    navigation.dispatch(StackActions.replace('ClaimHongbao', params))
  }

  async function create(request: NewHongbao, amount: string) {
    if (running.current) return
    const { user, wallet } = useSession.getState()
    if (!user || !wallet) return setError(localizeMsg('钱包未就绪,请稍候重试'))
    running.current = true
    setError('')
    setPhase('creating')
    try {
      await carryOut(request, amount, { user, wallet })
    } catch (failure) {
      setError(humanError(failure))
    } finally {
      running.current = false
      setPhase('idle')
    }
  }

  return { phase, error, setError, create }
}

const refusal = (text: string) =>
  Object.assign(new Error(localizeMsg(text)), { code: 'SIGNING_REFUSED' })
