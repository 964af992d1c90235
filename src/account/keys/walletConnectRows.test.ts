/*
 * Checks which rows walletConnectRows builds for a request and which carry a warning. The
 * translator returns its text unchanged, and the first three rows (dApp, chain, request type) are
 * cut off.
 */
import { expect, test } from 'vitest'
import { type WalletConnectSummary, walletConnectRows } from './walletConnectRows'

/** One line per row; "!" marks a warning. */
const lines = (summary: WalletConnectSummary) =>
  walletConnectRows(summary, (text) => text)
    .slice(3)
    .map(({ label, value, warning }) => `${warning ? '!' : ''}${label}: ${value}`)

// The empty amount of the Permit gives no row. A valueWei of '0' gives none for an approval, but a
// native transfer shows 0 even if the field is missing. A missing dataLen counts as 0 bytes.
test.each<[WalletConnectSummary, string[]]>([
  [{ method: 'personal_sign', message: { text: 'hi', hex: '0x6869' } }, ['消息: hi']],
  [
    {
      method: 'eth_signTypedData_v4',
      primaryType: 'Permit',
      permit2: true,
      spender: '0xs',
      amount: '',
    },
    ['类型: Permit', '!Permit2 授权: 是', '!授权给 (spender): 0xs'],
  ],
  [
    { tx: { kind: 'erc20_approve', to: '0xt', valueWei: '0', spender: '0xs', unlimited: true } },
    ['合约 / 收款: 0xt', '!授权给 (spender): 0xs', '!授权额度: 无限额度(高危)'],
  ],
  [
    {
      tx: { kind: 'contract_call', to: '0xt', valueWei: '5', selector: '0xabcdef01' },
      note: 'sign-only',
    },
    [
      '合约 / 收款: 0xt',
      '金额 (wei): 5',
      '调用: 合约调用 0xabcdef01 (0 字节)',
      '说明: 仅签名,不广播',
    ],
  ],
  [{ tx: { kind: 'native_transfer', to: '0xt' } }, ['合约 / 收款: 0xt', '金额 (wei): 0']],
])('case %#', (summary, expected) => {
  expect(lines(summary)).toEqual(expected)
})
