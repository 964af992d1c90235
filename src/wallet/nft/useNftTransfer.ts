/*
 * Joins the recipient, the fee estimate and the confirmation of an NFT transfer into one state for
 * a form. The session's wallet gives the sending address for the NFT's family, and a valid
 * recipient starts the estimate. The confirmation works on an order that looks up the recipient's
 * risk, can refuse the transfer, and pays through sendNft.
 */
import { useSessionOf } from '../../account/session'
import { isAddress } from '../../chains/codecs'
import { useT } from '../../i18n/i18n'
import { nftKey } from '../assets/useNfts'
import { fetchNfts, type NftItem } from '../balances/fetchBalances'
import { estimateEvmCallFee, estimateFee } from '../fees/estimateFee'
import { lacksFeeCoin } from '../fees/lacksFeeCoin'
import type { TxRecord } from '../records/txRecords'
import { precheckRecipient } from '../send/rules/recipient'
import { type Agreed, useConfirmation } from '../send/useConfirmation'
import { useEstimate } from '../send/useFee'
import { useRecipient } from '../send/useRecipient'
import { encodeNftTransfer } from './encodeNftTransfer'
import { familyOf, WORDS } from './families'
import { nftName, sendNft } from './sendNft'

/** State of the NFT transfer form. */
export function useNftTransfer(nft: NftItem, onSent: (tx: TxRecord) => void) {
  const t = useT()
  const { wallet, balances } = useSessionOf('wallet', 'balances')
  const family = familyOf(nft)
  // For Solana and Sui the family doubles as the chain key.
  const chain = family === 'EVM' ? nft.chain : family
  // Stays empty without a wallet or an address of this family; then no fee is estimated and the
  // order is refused.
  const from = wallet?.addresses?.[family] ?? ''
  const asset = { chain, symbol: nftName(nft), tokenAddress: nft.contract }
  const texts = WORDS[family]
  const payee = useRecipient(asset, '', [])
  const to = payee.to.trim()
  const hasRecipient = isAddress(family, to)

  // Names the NFT, the sender and the recipient, so that changing one of them makes it a different
  // subject for the estimate and the confirmation.
  const subject = [nftKey(nft), from, to].join(' ')
  const estimate = async () => {
    const { contract, tokenId = '' } = nft
    return family === 'EVM'
      ? estimateEvmCallFee(chain, from, contract, encodeNftTransfer(nft, from, to, tokenId))
      : estimateFee(family, false, { to, contract: family === 'SOL' ? contract : undefined })
  }
  const fee = useEstimate(from && hasRecipient ? subject : null, estimate, chain)
  const lacksFee = !!fee && lacksFeeCoin(balances, chain, fee.amount, from)

  const order = {
    wallet,
    chain,
    subject,
    find: async () => ({ risk: await precheckRecipient(chain, to) }),
    async refusal() {
      if (!from) return t(texts.noAddress)
      // Case is ignored because the same EVM address can be written with or without checksum
      // capitals.
      if (to.toLowerCase() === from.toLowerCase()) return t('收款地址不能是本钱包地址')
      // The user may have switched wallets or sent it from another device.
      const ownedNfts = await fetchNfts(wallet?.id).catch(() => null)
      // A failed request gives null and doesn't block the transfer. Only a list that did load, and
      // lacks this NFT, leads to a refusal.
      const isGone = ownedNfts && !ownedNfts.some((ownedNft) => nftKey(ownedNft) === nftKey(nft))
      return isGone ? t('这个钱包里没有这个 NFT') : null
    },
    pay: async (agreed: Agreed) => ({
      ...(await sendNft({ ...agreed, nft, from, fee: fee?.amount })),
      peerName: agreed.toName,
    }),
  }
  const confirmation = useConfirmation(order, payee, {
    onSent(tx) {
      payee.setTo('')
      onSent(tx)
    },
  })

  // A wallet is read-only only if hasLocalShare is exactly false, so an undefined value doesn't
  // lock the form. The confirmation is spread last, and its fields win over others of the same
  // name.
  return {
    ...payee,
    shownFormatError: payee.shownFormatError && t(texts.badAddress),
    placeholder: texts.placeholder,
    asset,
    fee,
    lacksFee,
    readOnly: wallet?.hasLocalShare === false,
    noAddress: from ? null : texts.noAddress,
    ready: hasRecipient && wallet?.hasLocalShare !== false && !lacksFee,
    ...confirmation,
  }
}

export type NftTransferDraft = ReturnType<typeof useNftTransfer>
