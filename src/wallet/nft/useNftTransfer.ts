import { useState } from 'react'
import { useSessionOf } from '../../account/session'
import { isAddress } from '../../chains/codecs'
import { useT } from '../../i18n/i18n'
import { humanError } from '../../ui/humanError'
import { answerOf, useLoad } from '../../ui/useLoad'
import { nftKey } from '../assets/useNfts'
import { fetchNfts, type NftItem } from '../balances/fetchBalances'
import { trustPaid } from '../contacts/trustedAddresses'
import { UNPROVED_NAME, useKnownName } from '../contacts/useKnownName'
import { estimateEvmCallFee, estimateFee } from '../fees/estimateFee'
import { lacksFeeCoin } from '../fees/lacksFeeCoin'
import type { TxRecord } from '../records/txRecords'
import { addrRisk, precheckRecipient } from '../send/rules/recipient'
import { useEstimate } from '../send/useFee'
import { encodeNftTransfer } from './encodeNftTransfer'
import { familyOf, NFT_FAMILIES } from './families'
import { sendNft } from './sendNft'

type Stage = 'editing' | 'reviewing' | 'sending'

/** Who gets the NFT, what that costs, and the way there. */
export function useNftTransfer(nft: NftItem, onSent: (tx: TxRecord) => void) {
  const t = useT()
  const { user, wallet, balances, ensureShareChecked } = useSessionOf(
    'user',
    'wallet',
    'balances',
    'ensureShareChecked',
  )
  const [typedTo, setTypedTo] = useState('')
  const [touched, setTouched] = useState(false)
  const [stage, setStage] = useState<Stage>('editing')
  const [error, setError] = useState('')
  /** The warning that the user has read, with its recipient. */
  const [accepted, setAccepted] = useState('')
  const known = useKnownName(typedTo)
  const family = familyOf(nft)
  const from = wallet?.addresses?.[family] ?? ''
  const to = typedTo.trim()
  const hasRecipient = isAddress(family, to)
  const readOnly = wallet?.hasLocalShare === false

  const subject = [nft.chain, family, nft.contract, nft.tokenId, from, to].join(' ')
  const estimate = async () => {
    const { chain, contract, tokenId = '' } = nft
    if (family === 'EVM') {
      return estimateEvmCallFee(chain, from, contract, encodeNftTransfer(nft, from, to, tokenId))
    }
    return estimateFee(family, false, { to, contract: family === 'SOL' ? contract : undefined })
  }
  const fee = useEstimate(from && hasRecipient ? subject : null, estimate, nft.chain)

  const chain = family === 'EVM' ? nft.chain : family
  const lacksFee = !!fee && lacksFeeCoin(balances, chain, fee.amount, from)

  const deviceRisk = addrRisk(nft.chain, to, null, [nft.contract], known.trusted)
  const question = stage === 'editing' ? null : `${nft.chain} ${to}`
  const serviceRisk = answerOf(useLoad(question, () => precheckRecipient(nft.chain, to)).load)
  const warning = known.unproved ? UNPROVED_NAME : (deviceRisk.warn ?? serviceRisk?.warn)
  const isAccepted = accepted === `${to} ${warning}`

  /** Why the transfer must not start, or nothing. */
  async function refusal(): Promise<string | undefined> {
    if (!user || !wallet) return t('钱包未就绪,请稍候重试')
    if (!from) return t(NFT_FAMILIES[family].noOwnAddress)
    if (!hasRecipient) return t(NFT_FAMILIES[family].badAddress)
    if (to.toLowerCase() === from.toLowerCase()) return t('收款地址不能是本钱包地址')
    const block = deviceRisk.block ?? serviceRisk?.block
    if (block) return t(block)
    // Another wallet can be chosen above, and another phone may have sent it.
    const held = await fetchNfts(wallet.id).catch(() => null)
    if (held && !held.some((one) => nftKey(one) === nftKey(nft))) return t('这个钱包里没有这个 NFT')
    return (await ensureShareChecked(wallet.id)) === false
      ? t('本设备未持有该钱包的密钥分片,无法转账,请先恢复钱包。')
      : undefined
  }

  const mayConfirm = !!serviceRisk && (!warning || isAccepted)

  async function confirm() {
    if (stage !== 'reviewing' || !mayConfirm) return
    setError('')
    setStage('sending')
    try {
      const problem = await refusal()
      if (problem || !user || !wallet) {
        setError(problem ?? '')
        return setStage('reviewing')
      }
      const tx = await sendNft({ userId: user.id, wallet, nft, from, to, fee: fee?.amount })
      await trustPaid(user.id, to, known.name)
      setTypedTo('')
      setStage('editing')
      onSent(tx)
    } catch (failure) {
      setError(humanError(failure))
      setStage('reviewing')
    }
  }

  /** Too early to judge an address that is still being typed. */
  const badAddress = touched && to !== '' && !hasRecipient ? NFT_FAMILIES[family].badAddress : null

  return {
    typedTo,
    recipientName: known.name,
    setTypedTo,
    touch: () => setTouched(true),
    addressProblem: from ? badAddress : NFT_FAMILIES[family].noOwnAddress,
    chain,
    fee,
    lacksFee,
    warning,
    isAccepted,
    accept: (yes: boolean) => setAccepted(yes ? `${to} ${warning}` : ''),
    mayConfirm,
    stage,
    error,
    readOnly,
    ready: hasRecipient && !readOnly && !lacksFee,
    review: () => {
      setError('')
      setStage('reviewing')
    },
    closeSheet: () => {
      if (stage === 'reviewing') setStage('editing')
    },
    confirm,
  }
}

export type NftTransferDraft = ReturnType<typeof useNftTransfer>
