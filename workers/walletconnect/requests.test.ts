/*
 * Checks that `answerRequest` rejects an unsupported method and a foreign address by itself.
 */
import { expect, test } from 'vitest'
import { answerRequest } from './requests'

const OWN = '0xdAC17F958D2ee523a2206206994597C13D831ec7'
const OTHER = '0x7a250d5630b4cf539739df2c5dacb4c659f2488d'

test.each([
  ['a blind signature', { method: 'eth_sign', params: [OTHER, '0x00'] }],
  ['the key of another address', { method: 'personal_sign', params: ['hi', OTHER] }],
])('%s is refused before anybody is asked', async (_, request) => {
  const signatory = { userId: 1, address: OWN }
  const gone = new AbortController().signal
  const asked = { dapp: '', url: '', chainId: 'eip155:1', gone, ...request }
  // The signing commands are an empty object, as neither case may reach them. The pattern accepts
  // either of the two messages.
  await expect(answerRequest({} as never, signatory, asked)).rejects.toThrow(/不支持|不是已连接/)
})
