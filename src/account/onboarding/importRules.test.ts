import { expect, test } from 'vitest'
import type { WalletAddress } from '../../api/account'
import type { WalletRecord } from '../sessionState'
import { autoSelect } from './autoSelect'
import { findPkMergeTarget } from './mergeTarget'

/** "SOL:sol_0*" is an address with activity. */
const candidates = (list: string) =>
  list.split(' ').map((text) => {
    const [family = '', subtype] = text.replace('*', '').split(':')
    return { family, subtype, address: text, hasBalance: false, used: text.endsWith('*') }
  })

const BTC = 'BTC:p2wpkh BTC_TR:p2tr BTC:p2sh BTC:p2pkh'

test.each([
  // An idle phrase, and one that two kinds of wallet use: the user has to say.
  [`EVM TRX SOL:sol_0 SOL:sol_0_0 ${BTC}`, 'EVM TRX SOL:sol_0_0 BTC:p2wpkh', true],
  ['EVM SOL:sol_0* SOL:sol_0_0*', 'EVM SOL:sol_0_0*', true],
  ['EVM SOL:sol_0_0 SOL:sol_0*', 'EVM SOL:sol_0*', false],
  // A single key has one Solana address at most.
  ['SOL:sol_0_0', 'SOL:sol_0_0', false],
  [`${BTC} EVM TRX`, 'EVM TRX BTC:p2wpkh', false],
  ['BTC:p2wpkh BTC_TR:p2tr* BTC:p2pkh* SUI', 'SUI BTC_TR:p2tr* BTC:p2pkh*', false],
])('of %s', (found, expected, ambiguous) => {
  const choice = autoSelect(candidates(found))
  expect(choice.selected.map(({ address }) => address).join(' ')).toBe(expected)
  expect(choice.ambiguous).toBe(ambiguous)
})

const addressList: WalletAddress[] = [
  { family: 'EVM', address: '0xAbC' },
  { family: 'TRX', address: 'TAbc' },
  { family: 'BTC', address: 'bc1mine' },
  { family: 'SOL', address: 'So1' },
]
const own: WalletRecord = { id: 7, label: 'Own', scheme: 'privatekey', addressList }

test.each<[string, WalletRecord, string[], string | undefined]>([
  ['EVM in other letter case', own, ['EVM 0xaBc', 'SOL other'], 'EVM | TRX BTC SOL'],
  [
    'chains that can be signed here',
    { ...own, signableFamilies: ['BTC'] },
    ['EVM 0xabc'],
    'EVM | TRX SOL',
  ],
  ['Tron in other letter case', own, ['TRX Tabc'], undefined],
  ['one of several Bitcoin addresses', own, ['BTC bc1mine', 'BTC 1mine'], 'BTC | EVM TRX SOL'],
  ['the same text on another chain', own, ['TRX So1'], undefined],
  ['a frozen wallet', { ...own, status: 'frozen' }, ['EVM 0xabc'], undefined],
  ['a threshold wallet', { ...own, scheme: 'dkls23_2of3' }, ['EVM 0xabc'], undefined],
  [
    'a wallet with an address map only',
    { ...own, addressList: [], addresses: { EVM: '0xabc', TRX: 'T' } },
    ['EVM 0xABC'],
    'EVM | TRX',
  ],
])('merging with %s', (_, wallet, imported, expected) => {
  const selection = imported.map((text) => {
    const [family = '', address = ''] = text.split(' ')
    return { family, address }
  })
  const target = findPkMergeTarget(selection, [{ ...own, id: 1, addressList: [] }, wallet])
  expect(target && `${target.coverFamilies.join(' ')} | ${target.otherFamilies.join(' ')}`).toBe(
    expected ?? null,
  )
  if (target) expect(target.wallet).toBe(wallet)
})
