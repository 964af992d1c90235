/*
 * Sends one NFT by the route of its family: a token transfer on Solana, an object transfer signed
 * through signMpc on Sui, and a contract call on EVM chains. The Sui and EVM routes pass their
 * hash to followUp for the record, while the Solana route returns what sendTransfer gives.
 */
import { MAY_DO_MORE } from '../../../workers/chains/simulationResult'
import { signMpc } from '../../account/keys/bridge'
import type { WalletRecord } from '../../account/session'
import type { NftItem } from '../balances/fetchBalances'
import { payAgreed } from '../fees/agreedFee'
import { callContract } from '../fees/callContract'
import type { TxRecord } from '../records/txRecords'
import { followUp } from '../send/followUp'
import { sendTransfer } from '../send/sendTransfer'
import { walletRef } from '../send/walletRef'
import { copiesOf, encodeNftTransfer } from './encodeNftTransfer'
import { familyOf } from './families'

type NftTransfer = {
  userId: number
  wallet: WalletRecord
  nft: NftItem
  from: string
  to: string
  /** The shown network fee in the chain's coin. */
  fee?: number
}

/**
 * An empty name also falls back to "NFT", which ?? would let through.
 */
export const nftName = ({ name }: NftItem) => name || 'NFT'

/** Signs and broadcasts, then records the transfer. */
export async function sendNft({
  userId,
  wallet,
  nft,
  from,
  to,
  fee: displayedFee,
}: NftTransfer): Promise<TxRecord> {
  const { chain, contract } = nft
  const transfer = { chain, symbol: nftName(nft), amount: copiesOf(nft), from, to }

  switch (familyOf(nft)) {
    // On Solana, an NFT is a token with a supply of one.
    case 'SOL': {
      // With zero decimals, the amount '1' below is one whole token and not a fraction.
      const asset = { chain: 'SOL', symbol: transfer.symbol, tokenAddress: contract, decimals: 0 }
      return sendTransfer({ userId, wallet, asset, to, amount: '1', from }, () => {})
    }
    case 'SUI': {
      // The signer is called inside the callback, so it starts only once payAgreed hands over the
      // agreed values.
      const { digest } = await payAgreed(chain, displayedFee, (agreed) =>
        signMpc().call('sendSuiNft', {
          userId,
          walletId: wallet.id,
          toAddress: to,
          objectId: contract,
          ...agreed,
        }),
      )
      return followUp({ ...transfer, hash: digest })
    }
    case 'EVM': {
      const data = encodeNftTransfer(nft, from, to, nft.tokenId ?? '')
      // BigInt reads hexadecimal and decimal IDs alike, so '0x10' and '16' both become '16'. A
      // malformed ID throws here, before callContract is reached.
      const tokenId = String(BigInt(nft.tokenId ?? ''))
      // The call goes to the NFT's contract; the recipient appears only within the data. No coin
      // is sent along, hence the value '0'.
      const { txHash } = await callContract({
        chain,
        from,
        to: contract,
        data,
        value: '0',
        order: `${contract} ${data}`, // another transfer could take further copies
        terms: {
          pays: [{ token: contract, tokenId, units: copiesOf(nft) }],
          risks: [MAY_DO_MORE], // a receiving contract may send something back
        },
        fee: displayedFee,
        userId,
        wallet: walletRef(wallet),
      })
      return followUp({ ...transfer, hash: txHash })
    }
  }
}
