import { StackActions, useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { useSession } from '../../account/session'
import { Hongbao, type NewHongbao } from '../../api/account'
import { addressOn } from '../../chains/addressOn'
import { stablecoins } from '../../chains/stablecoins'
import { toBaseUnits } from '../../format/amounts'
import { humanError, localizeMsg } from '../../ui/humanError'
import { useBusy } from '../../ui/useBusy'
import type { FeeHelp } from '../../wallet/fees/feeHelp'
import { fundPot, type Price } from '../fundPot'
import type { Signer } from '../packets/signing'
import { creationRefusal } from './refusals'
import { POT } from './state'

/** Time until the campaign's screen is visible. */
const OPEN_MS = 1000

/** Creates a campaign, pays for it from the active wallet and opens its screen. */
export function useCreation() {
  const navigation = useNavigation()
  const [phase, setPhase] = useState<'idle' | 'creating' | 'funding'>('idle')
  const [error, setError] = useState('')
  const { run } = useBusy()

  async function createAndPay(request: NewHongbao, price: Price, { wallet }: Signer) {
    const payer = addressOn(wallet, price.chain)
    const response = await Hongbao.create({ ...request, payer })
    const { ok, code, chain, token, escrowAddress, senderAddress } = response
    if (!ok || !code || !chain || !token || !escrowAddress)
      throw new Error(creationRefusal(response))
    if (senderAddress && senderAddress.toLowerCase() !== payer.toLowerCase()) {
      throw new Error('请切换到主钱包后再发红包(入池地址需与创建者一致)')
    }
    setPhase('funding')
    const { tokenContract, tokenDecimals = 18 } = response
    const requested = { chain, symbol: token, token: tokenContract, decimals: tokenDecimals }
    const pay = { ...requested, amount: price.amount, to: escrowAddress }
    return { pot: code, pay, order: `campaign ${code}` }
  }

  async function payAndOpen(request: NewHongbao, amount: string, signer: Signer) {
    const price = priceOf(amount)
    const { pot, txHash, markSeen } = await fundPot(signer, {
      kind: 'campaign',
      // The service expects the payment from one address, so another wallet needs a new campaign.
      request: { ...request, amount, walletId: signer.wallet.id },
      price,
      needsSharing: true,
      create: () => createAndPay(request, price, signer),
      fetchState: async (code) => {
        setPhase('funding')
        const { ok, status } = await Hongbao.detail(code)
        if (!ok || status === 'failed') return 'gone'
        return status === 'funding' || status === 'draft' ? 'unpaid' : 'paid'
      },
    })
    // The payment was sent. The campaign's screen handles everything else.
    const isReported = !txHash || (await Hongbao.fund(pot, txHash).catch(() => ({ ok: false }))).ok
    if (!navigation.isFocused()) return
    const pendingFundTx = isReported ? undefined : txHash
    const params = { code: pot, justCreated: true, pendingFundTx }
    navigation.dispatch(StackActions.replace('ClaimHongbao', params))
    // Delayed, because a browser that is closing also gets here, but the user doesn't see the screen.
    setTimeout(() => void markSeen(), OPEN_MS)
  }

  async function createNow(request: NewHongbao, amount: string, help?: FeeHelp) {
    const { user, wallet } = useSession.getState()
    if (!user || !wallet) return setError(localizeMsg('钱包未就绪,请稍候重试'))
    setError('')
    setPhase('creating')
    try {
      await payAndOpen(request, amount, { user, wallet, help })
    } catch (failure) {
      setError(humanError(failure))
    }
    setPhase('idle')
  }

  const create = (...order: Parameters<typeof createNow>) => run(() => createNow(...order))
  return { phase, error, setError, create }
}

/** Returns the price that the user confirms, before the service names the token. */
export function priceOf(amount: string): Price {
  const token = stablecoins[POT.chain]?.find(({ symbol }) => symbol === POT.token)
  const { address = '', decimals = 18 } = token ?? {}
  const units = String(toBaseUnits(amount, decimals))
  return { chain: POT.chain, symbol: POT.token, token: address, decimals, amount: units }
}
