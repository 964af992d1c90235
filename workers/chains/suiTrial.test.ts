import { Transaction } from '@mysten/sui/transactions'
import { expect, test, vi } from 'vitest'
import { TAKES_KEPT } from './foreseen'
import { foreseeSui } from './suiTrial'

const own = `0x${'1'.repeat(64)}`
const thief = `0x${'2'.repeat(64)}`
const piece = `0x${'3'.repeat(64)}`
const place = `0x${'4'.repeat(64)}`
const digest = '11111111111111111111111111111111'

async function transaction() {
  const made = new Transaction()
  made.transferObjects([made.objectRef({ objectId: piece, version: 1, digest })], thief)
  made.setSender(own)
  made.setGasOwner(own)
  made.setGasPrice(1000)
  made.setGasBudget(1_000_000)
  made.setGasPayment([{ objectId: `0x${'5'.repeat(64)}`, version: 1, digest }])
  return Buffer.from(await made.build()).toString('base64')
}

const picture = { objectId: piece, objectType: '0x9::art::Picture' }
const coin = { objectId: piece, objectType: '0x2::coin::Coin<0x2::sui::SUI>' }
const stake = { objectId: piece, objectType: '0x3::staking_pool::StakedSui' }
const ofShop = { objectId: place, objectType: '0x9::shop::Shelf' }

const GIVES = ['会转走你的 NFT 或其他物品']
const UNFORESEEN = ['无法预先看到这笔交易会动用什么']

const shared = (owner: string) => ({ ConsensusAddressOwner: { owner, start_version: '1' } })
const coins = (holder: string, amount: string) => ({
  owner: { AddressOwner: holder },
  coinType: '0x2::sui::SUI',
  amount,
})

test.each<[string, object, string[], object[]?]>([
  [
    'a piece with a new owner',
    { ...picture, type: 'mutated', owner: { AddressOwner: thief } },
    GIVES,
  ],
  [
    'a piece put into a shop',
    { ...picture, type: 'mutated', owner: { ObjectOwner: place } },
    GIVES,
  ],
  ['a piece that anybody can use', { ...picture, type: 'mutated', owner: 'Immutable' }, GIVES],
  ['a piece wrapped into another', { ...picture, type: 'wrapped' }, GIVES],
  [
    'the right to make a coin',
    {
      ...coin,
      objectType: '0x2::coin::TreasuryCap<0x9::a::A>',
      type: 'mutated',
      owner: { AddressOwner: thief },
    },
    GIVES,
  ],
  ['a piece that stays', { ...picture, type: 'mutated', owner: { AddressOwner: own } }, []],
  [
    'a coin, whose amount is shown',
    { ...coin, type: 'mutated', owner: { AddressOwner: thief } },
    [],
  ],
  ['a shelf of the shop', { ...ofShop, type: 'mutated', owner: { ObjectOwner: place } }, []],
  [
    'the key to a shop',
    {
      ...picture,
      objectType: '0x2::kiosk::KioskOwnerCap',
      type: 'mutated',
      owner: { AddressOwner: own },
    },
    UNFORESEEN,
  ],
  [
    'a part of something, while the rest stays',
    [
      { ...picture, type: 'mutated', owner: { AddressOwner: own } },
      { ...ofShop, type: 'created', owner: { AddressOwner: thief } },
    ],
    GIVES,
  ],
  [
    'a part of something, owned in the newer way',
    [
      { ...picture, type: 'mutated', owner: { AddressOwner: own } },
      { ...ofShop, type: 'created', owner: shared(thief) },
    ],
    GIVES,
  ],
  [
    'a piece that was owned in the newer way',
    { ...ofShop, type: 'mutated', owner: shared(thief) },
    GIVES,
  ],
  [
    'a part of a stake, which goes to a place of its own',
    { ...stake, type: 'mutated', owner: { AddressOwner: own } },
    GIVES,
  ],
  ['a stake that is paid out', { ...stake, type: 'deleted' }, [], [coins(own, '1000000000')]],
  [
    'coins that a pool may keep for the wallet',
    { ...picture, type: 'mutated', owner: { AddressOwner: own } },
    [TAKES_KEPT],
    [coins(own, '-5000'), coins(thief, '7')],
  ],
])('%s', async (_, change, risks, balanceChanges = []) => {
  const result = {
    effects: { status: { status: 'success' } },
    balanceChanges,
    objectChanges: [change].flat(),
  }
  vi.stubGlobal('fetch', async () => Response.json({ jsonrpc: '2.0', id: 1, result }))
  const { foreseen } = await foreseeSui('http://node.example', own, await transaction())
  expect(foreseen?.risks).toEqual(risks)
})
