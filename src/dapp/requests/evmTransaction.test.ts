/*
 * Checks that one wrong field is enough for readTransaction to refuse a request.
 */
import { expect, test } from 'vitest'
import { readTransaction } from './evmTransaction'

const TOKEN = '0xA0b86991c6218b36c1d19D4a2e9Eb0cE3606eB48'
const STRANGER = '0x1111111111111111111111111111111111111111'
const OWN = '0x2222222222222222222222222222222222222222'
const OWNER = { address: OWN, chainId: 1 }

test.each([
  { value: '1.5' },
  { value: '-1' },
  { data: 'approve' },
  { gas: 'much' },
  { from: STRANGER },
  { chainId: '0x38' },
  { to: undefined },
])('%j is refused', (change) => {
  // Unchanged, this request would pass, so the refusal is due to the replaced field.
  const request = { to: TOKEN, from: OWN.toUpperCase().replace('X', 'x'), chainId: 1, ...change }
  // Refusals have Chinese texts. An accidental TypeError wouldn't match.
  expect(() => readTransaction(request, OWNER)).toThrow(/[\u4e00-\u9fff]/)
})
