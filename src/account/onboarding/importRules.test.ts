import { expect, test } from 'vitest'
import { autoSelect } from './autoSelect'
import { kindOfSecret } from './pastedSecret'

/** "SOL:sol_0*" is an address with activity. */
const candidates = (list: string) =>
  list.split(' ').map((text) => {
    const [family = '', subtype] = text.replace('*', '').split(':')
    return { family, subtype, address: text, hasBalance: false, used: text.endsWith('*') }
  })

const BTC = 'BTC:p2wpkh BTC_TR:p2tr BTC:p2sh BTC:p2pkh'

test.each([
  // For an unused phrase, or one that two kinds of wallets have used, the user has to choose.
  [`EVM TRX SOL:sol_0 SOL:sol_0_0 ${BTC}`, 'EVM TRX SOL:sol_0_0 BTC:p2wpkh', true],
  ['EVM SOL:sol_0* SOL:sol_0_0*', 'EVM SOL:sol_0* SOL:sol_0_0*', true],
  ['EVM SOL:sol_0_0 SOL:sol_0*', 'EVM SOL:sol_0*', false],
  // A single private key has at most one Solana address.
  ['SOL:sol_0_0', 'SOL:sol_0_0', false],
  [`${BTC} EVM TRX`, 'EVM TRX BTC:p2wpkh', false],
  ['BTC:p2wpkh BTC_TR:p2tr* BTC:p2pkh* SUI', 'SUI BTC_TR:p2tr* BTC:p2pkh*', false],
])('the preselected addresses of %s', (found, expected, ambiguous) => {
  const choice = autoSelect(candidates(found))
  expect(choice.selected.map(({ address }) => address).join(' ')).toBe(expected)
  expect(choice.ambiguous).toBe(ambiguous)
})

test.each([
  [`0x${'ab'.repeat(32)}`, { kind: 'privatekey', chain: 'EVM' }],
  ['KwDiBf89QgGbjEhKnhXJuH7LrciVrZi3qYjgd9M7rFU73sVHnoWn', { kind: 'privatekey', chain: 'EVM' }],
  [`${'5'.repeat(88)} `, { kind: 'privatekey', chain: 'SOL' }],
  ['[12, 34]', { kind: 'privatekey', chain: 'SOL' }],
  [` ${'abandon '.repeat(11)}about\n`, { kind: 'mnemonic' }],
  ['abandon abandon', {}],
  ['', {}],
])('%j is recognised', (secret, kind) => {
  expect(kindOfSecret(secret)).toEqual(kind)
})
