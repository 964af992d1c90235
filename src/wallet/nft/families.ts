import { getChain } from '../../chains/catalogue'
import type { NftItem } from '../balances/fetchBalances'

export type NftFamily = 'EVM' | 'SOL' | 'SUI'

type Family = {
  /** Chinese source texts. */
  noOwnAddress: string
  badAddress: string
  placeholder: string
  contract: string
}

export const NFT_FAMILIES: Record<NftFamily, Family> = {
  EVM: {
    noOwnAddress: '该钱包未派生 EVM 地址',
    badAddress: 'EVM 地址格式不对(应为 0x 开头 + 40 位十六进制)',
    placeholder: '0x... 或选择联系人(完整地址)',
    contract: '合约',
  },
  SOL: {
    noOwnAddress: '该钱包未派生 SOL 地址',
    badAddress: 'SOL 地址格式不对',
    placeholder: 'Solana 地址或选择联系人',
    contract: 'Mint',
  },
  SUI: {
    noOwnAddress: '该钱包未派生 SUI 地址',
    badAddress: 'Sui 地址格式不对(应为 0x 开头 + 64 位十六进制)',
    placeholder: 'Sui 地址(0x…)或选择联系人',
    contract: 'Object',
  },
}

export const familyOf = ({ family }: NftItem): NftFamily =>
  family === 'SOL' || family === 'SUI' ? family : 'EVM'

/** The coin that pays for moving an NFT. */
export function feeCoinOf(nft: NftItem): string {
  const family = familyOf(nft)
  return family === 'EVM' ? (getChain(nft.chain)?.native ?? 'ETH') : family
}
