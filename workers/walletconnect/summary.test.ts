/*
 * Checks what the summaries tell about transactions, typed data and plain messages, and that
 * `answerRequest` refuses two kinds of requests. The inputs are built as a DApp would send them:
 * encoded calls, JSON text and hex. Most cases compare only the listed fields, so a summary may
 * hold more than a case names.
 */
import { encodeFunctionData, erc20Abi, maxUint160, maxUint256 } from 'viem'
import { expect, test } from 'vitest'
import { answerRequest } from './requests'
import { describeMessage, describeTransaction, describeTypedData } from './summary'

const TOKEN = '0xdAC17F958D2ee523a2206206994597C13D831ec7'
/**
 * In lower case, because an address read out of call data comes back that way and is compared as
 * text.
 */
const SPENDER = '0x7a250d5630b4cf539739df2c5dacb4c659f2488d'
/**
 * In mixed case, so the cases also cover that the comparison with this address ignores case.
 */
const PERMIT2 = '0x000000000022D473030F116dDEE9F6B43aC78BA3'
const spend = (functionName: 'approve' | 'transfer', units: bigint) =>
  encodeFunctionData({ abi: erc20Abi, functionName, args: [SPENDER, units] })

test.each([
  [spend('approve', maxUint256), { kind: 'erc20_approve', spender: SPENDER, unlimited: true }],
  [spend('approve', 5n), { kind: 'erc20_approve', amount: '5', unlimited: false }],
  [spend('transfer', 5n), { kind: 'erc20_transfer', recipient: SPENDER, amount: '5' }],
  [undefined, { kind: 'native_transfer', valueWei: '255' }],
  ['0x12345678ff', { kind: 'contract_call', selector: '0x12345678', dataLen: 5 }],
])('the transaction %s is told as what it does', (data, tx) => {
  // The value 0xff is 255 wei. The call 0x12345678ff has ten hex digits, thus five bytes, of which
  // the selector takes four.
  expect(describeTransaction({ to: TOKEN, value: '0xff', data }).tx).toMatchObject(tx)
})

/**
 * The highest amount of 160 bits lies above the limit of 2^128 and therefore shows as ∞.
 */
const details = { token: TOKEN, amount: String(maxUint160), expiration: 1, nonce: 0 }
test.each([
  [
    'one Permit2 allowance',
    { verifyingContract: PERMIT2 },
    { details, spender: SPENDER },
    { permit2: true, token: TOKEN, spender: SPENDER, amount: '∞', headline: '无限额度授权' },
  ],
  [
    'several of them',
    { verifyingContract: PERMIT2 },
    { details: [{ ...details, amount: '7' }, details], spender: SPENDER },
    { token: `${TOKEN}, ${TOKEN}`, amount: '7, ∞', headline: '无限额度授权' },
  ],
  [
    'an allowance by the token itself',
    { verifyingContract: TOKEN },
    { owner: SPENDER, spender: SPENDER, value: '1000', nonce: 0, deadline: 1 },
    { permit2: false, token: TOKEN, amount: '1000', headline: '代币授权' },
  ],
  [
    'an allowance without a number',
    { verifyingContract: TOKEN },
    { holder: SPENDER, spender: SPENDER, nonce: 0, expiry: 0, allowed: true },
    { token: TOKEN, amount: '∞' },
  ],
])('typed data: %s', (_, domain, message, summary) => {
  // Without `types`, nothing is filtered out, and the message is read as it stands.
  const typedData = JSON.stringify({ primaryType: 'Permit', domain, message })
  expect(describeTypedData(typedData)).toMatchObject({ primaryType: 'Permit', ...summary })
})

test('what a DApp adds without having it signed is not shown', () => {
  const permit = { spender: SPENDER, value: String(maxUint256) }
  const types = {
    Permit: [
      { name: 'spender', type: 'address' },
      { name: 'value', type: 'uint256' },
    ],
  }
  // `Permit` declares no `details`, so they must be dropped. If they were read, the summary would
  // name another token and an amount of 1 instead of ∞.
  const message = { ...permit, details: { token: PERMIT2, amount: '1' } }
  const domain = { verifyingContract: TOKEN }
  const typedData = JSON.stringify({ primaryType: 'Permit', types, domain, message })
  expect(describeTypedData(typedData)).toMatchObject({ token: TOKEN, amount: '∞' })
})

test('a message shows as text only when it is one', () => {
  // The bytes 48 69 are "Hi" and e4 bda0 are one Chinese character in UTF-8. The second message
  // has a control character and a byte that is invalid in UTF-8, so it stays hex.
  expect(describeMessage('0x4869e4bda0')).toEqual({ message: { text: 'Hi你' } })
  expect(describeMessage('0x00ff01')).toEqual({ message: { hex: '0x00ff01' } })
})

test.each([
  ['a blind signature', { method: 'eth_sign', params: [SPENDER, '0x00'] }],
  ['the key of another address', { method: 'personal_sign', params: ['hi', SPENDER] }],
])('%s is refused before anybody is asked', async (_, request) => {
  const signatory = { userId: 1, address: TOKEN }
  const asked = { dapp: '', chainId: 'eip155:1', ...request }
  await expect(answerRequest({} as never, signatory, asked)).rejects.toThrow(/不支持|不是已连接/)
})
