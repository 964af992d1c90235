/*
 * Sorts NFTs into three address families and holds the form texts that differ between them.
 */
import type { NftItem } from '../balances/fetchBalances'

type Family = NftItem['family']

/**
 * Whatever isn't SOL or SUI counts as EVM, so an unfamiliar family also ends up with the EVM texts
 * and the EVM way of sending.
 */
export const familyOf = ({ family }: NftItem): Family =>
  family === 'SOL' || family === 'SUI' ? family : 'EVM'

type Words = { noAddress: string; badAddress: string; placeholder: string; contract: string }

/** Chinese source texts. */
export const WORDS: Record<Family, Words> = {
  EVM: {
    noAddress: '该钱包未派生 EVM 地址',
    badAddress: 'EVM 地址格式不对(应为 0x 开头 + 40 位十六进制)',
    placeholder: '0x... 或选择联系人(完整地址)',
    contract: '合约',
  },
  SOL: {
    noAddress: '该钱包未派生 SOL 地址',
    badAddress: 'SOL 地址格式不对',
    placeholder: 'Solana 地址或选择联系人',
    contract: 'Mint',
  },
  SUI: {
    noAddress: '该钱包未派生 SUI 地址',
    badAddress: 'Sui 地址格式不对(应为 0x 开头 + 64 位十六进制)',
    placeholder: 'Sui 地址(0x…)或选择联系人',
    contract: 'Object',
  },
}
