import type { NftItem } from '../balances/fetchBalances'

type Family = NftItem['family']

export const familyOf = ({ family }: NftItem): Family =>
  family === 'SOL' || family === 'SUI' ? family : 'EVM'

/** Chinese source texts. */
export const NO_ADDRESS: Record<Family, string> = {
  EVM: '该钱包未派生 EVM 地址',
  SOL: '该钱包未派生 SOL 地址',
  SUI: '该钱包未派生 SUI 地址',
}

/** What holds an NFT, as a Chinese source text. */
export const CONTRACT: Record<Family, string> = { EVM: '合约', SOL: 'Mint', SUI: 'Object' }
