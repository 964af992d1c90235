import { signMpc } from '../../account/keys/bridge'
import type { WalletRecord } from '../../account/session'
import type { NftItem } from '../balances/fetchBalances'
import type { TxRecord } from '../records/txRecords'
import { followUp } from '../send/followUp'
import { sendTransfer } from '../send/sendTransfer'
import { walletRef } from '../send/walletRef'
import { copiesOf, encodeNftTransfer } from './encodeNftTransfer'
import { familyOf } from './families'

export type NftTransfer = {
  userId: number
  wallet: WalletRecord
  nft: NftItem
  from: string
  to: string
}

export const nftName = ({ name }: NftItem) => name || 'NFT'

const sign = <Result>(command: string, args: object) =>
  signMpc().call<Result>(command, args, 180_000)

/** Signs and broadcasts, then sees to what has to follow. */
export async function sendNft({ userId, wallet, nft, from, to }: NftTransfer): Promise<TxRecord> {
  const { chain, contract } = nft
  const sent = { chain, symbol: nftName(nft), amount: copiesOf(nft), from, to }

  switch (familyOf(nft)) {
    // To the chain this is a token of which there is one.
    case 'SOL': {
      const asset = { chain: 'SOL', symbol: sent.symbol, tokenAddress: contract, decimals: 0 }
      return sendTransfer({ userId, wallet, asset, to, amount: '1', amountUsd: 0, from }, () => {})
    }
    case 'SUI': {
      const answer = await sign<{ digest?: string; txHash?: string }>('sendSuiNft', {
        userId,
        walletId: wallet.id,
        fromAddress: from,
        toAddress: to,
        objectId: contract,
      })
      return followUp({ ...sent, hash: answer.digest ?? answer.txHash ?? '' })
    }
    case 'EVM': {
      const { txHash } = await sign<{ txHash: string }>('evmCall', {
        chain,
        to: contract,
        data: encodeNftTransfer(nft, from, to, nft.tokenId ?? ''),
        value: '0',
        userId,
        amountUsd: 0,
        wallet: walletRef(wallet),
      })
      return followUp({ ...sent, hash: txHash })
    }
  }
}
