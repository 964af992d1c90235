import { bcs } from '@mysten/sui/bcs'
import { Transaction, type TransactionResult } from '@mysten/sui/transactions'
import { toBase64 } from '@mysten/sui/utils'
import { expect, test, vi } from 'vitest'
import { MAY_DO_MORE, TAKES_KEPT } from './foreseen'
import { prepareSui } from './suiTrial'

const own = `0x${'1'.repeat(64)}`
const thief = `0x${'2'.repeat(64)}`
const piece = `0x${'3'.repeat(64)}`
const place = `0x${'4'.repeat(64)}`
const pool = `0x${'6'.repeat(64)}`
const digest = '11111111111111111111111111111111'

const call = '0x9::art::use'
const ref = { objectId: piece, version: 1, digest }

let budget: number
async function transaction(fill: (made: Transaction) => unknown) {
  const made = new Transaction()
  budget = 1_000_000
  fill(made)
  made.setSender(own)
  made.setGasOwner(own)
  made.setGasPrice(1000)
  made.setGasBudget(budget)
  made.setGasPayment([{ objectId: `0x${'5'.repeat(64)}`, version: 1, digest }])
  return Buffer.from(await made.build()).toString('base64')
}

/** What programs give is called by its abilities. */
const moduleOf = (address: string) => {
  const struct = (name: string) => ({ Struct: { address, module: 'art', name, typeArguments: [] } })
  return {
    address,
    structs: {
      Price: { abilities: { abilities: ['Drop'] } },
      Balance: { abilities: { abilities: ['Store'] } },
      Receipt: { abilities: { abilities: [] } },
    },
    exposedFunctions: {
      use: { parameters: [], return: [struct('Balance')] },
      price: { parameters: [], return: [struct('Price')] },
      lend: { parameters: [], return: [struct('Receipt')] },
      name: { parameters: ['Address'], return: [] },
      swap: { parameters: [], return: [struct('Balance')] },
      keep: { parameters: [], return: [] },
    },
  }
}

/** What a node says of a trial, and of the object that is used in it. */
function nodeSays(trial: object, objectType: string) {
  const everybody = { Shared: { initial_shared_version: 1 } }
  const isForAll = [bank, stakes, account].includes(objectType)
  const owner = isForAll ? everybody : shared(own)
  const bcs = { bcsBytes: Buffer.from(own.slice(2), 'hex').toString('base64') }
  const answers: Record<string, unknown> = {
    sui_dryRunTransactionBlock: { effects: { status: { status: 'success' } }, ...trial },
  }
  const object = (id: string) =>
    id === pool
      ? { type: '0x9::art::Pool', owner: everybody }
      : { type: objectType, owner, ...(objectType === account && { bcs }) }
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    const { method, params } = JSON.parse(body)
    if (method === 'sui_getNormalizedMoveModule') answers[method] = moduleOf(params[0])
    if (method === 'sui_multiGetObjects')
      answers[method] = params[0].map((id: string) => ({ data: object(id) }))
    const result = answers[method]
    return Response.json({ jsonrpc: '2.0', id: 1, result: result ?? null })
  })
}

const picture = { objectId: piece, objectType: '0x9::art::Picture' }
const coin = { objectId: piece, objectType: '0x2::coin::Coin<0x2::sui::SUI>' }
const stake = { objectId: piece, objectType: '0x3::staking_pool::StakedSui' }
const ofShop = { objectId: place, objectType: '0x9::shop::Shelf' }

const poolShare =
  '0x1eabed72c53feb3805120a081dc15963c204dc8d091542592abaf7a35689b2fb::position::Position'

/** It keeps what it has for others by their addresses. */
const bank = '0x8::bank::Bank'
const stakes = '0x3::sui_system::SuiSystemState'
/** Everybody may use it, but it obeys the wallet that it names. */
const account = '0x9::art::Account'
const forAll = (made: Transaction, objectId: string) =>
  made.sharedObjectRef({ objectId, initialSharedVersion: 1, mutable: true })

const GIVES = ['会转走你的 NFT 或其他物品']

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
  ['a stake that is paid out', { ...stake, type: 'deleted' }, [], [coins(own, '1000000000')]],
  [
    'coins that a pool may keep for the wallet',
    { ...picture, type: 'mutated', owner: { AddressOwner: own } },
    [TAKES_KEPT],
    [coins(own, '-5000'), coins(thief, '7')],
  ],
])('%s', async (_, change, risks, balanceChanges = []) => {
  const objectChanges = [change].flat()
  nodeSays({ balanceChanges, objectChanges }, picture.objectType)
  const text = await transaction((made) =>
    made.moveCall({ target: call, arguments: [made.objectRef(ref)] }),
  )
  const { foreseen } = await prepareSui('http://node.example', own, text)
  expect(foreseen.risks).toEqual(risks)
})

const MORE = ['对方的程序执行时,可能转走比这里更多的资产']
const paid = [{ units: '-1000', decimals: 9 }]

// The node, and the program in its trial, claim that nothing happens.
test.each<[string, (made: Transaction) => unknown, string, object[], string[]]>([
  [
    'an amount that somebody gets',
    (made) => made.transferObjects([made.splitCoins(made.gas, [1000])], thief),
    coin.objectType,
    paid,
    [],
  ],
  [
    'an amount that stays',
    (made) => made.transferObjects([made.splitCoins(made.gas, [1000])], own),
    coin.objectType,
    [],
    [],
  ],
  [
    'an amount that a program gets',
    (made) => made.moveCall({ target: call, arguments: [made.splitCoins(made.gas, [1000])] }),
    coin.objectType,
    paid,
    [],
  ],
  [
    'an amount that a program gets within a coin of its own',
    (made) => {
      const coin = made.moveCall({ target: call, arguments: [made.splitCoins(made.gas, [0])] })
      made.mergeCoins(coin, [made.splitCoins(made.gas, [1000])])
      made.moveCall({ target: call, arguments: [coin] })
    },
    coin.objectType,
    paid,
    MORE,
  ],
  [
    'what it may cost, where that is more than any network fee',
    (made) => {
      made.moveCall({ target: call })
      budget = 900_000_000
    },
    coin.objectType,
    [{ units: '-900000000', decimals: 9 }],
    [],
  ],
  [
    'all coins for a program',
    (made) => made.moveCall({ target: call, arguments: [made.gas] }),
    coin.objectType,
    [],
    MORE,
  ],
  [
    'the wallet, by the right to sign for it',
    (made) =>
      made.moveCall({
        target: '0x2::address_alias::add',
        arguments: [forAll(made, place), made.pure.address(thief)],
      }),
    '0x2::address_alias::AddressAliases',
    [],
    ['整个钱包会交给别人控制', ...MORE],
  ],
  ['all coins', (made) => made.transferObjects([made.gas], thief), coin.objectType, [], GIVES],
  [
    'a piece, by a call of the chain itself',
    (made) =>
      made.moveCall({
        target: '0x2::transfer::public_transfer',
        typeArguments: [picture.objectType],
        arguments: [made.objectRef(ref), made.pure.address(thief)],
      }),
    picture.objectType,
    [],
    GIVES,
  ],
  [
    "another program's piece in the hands of one",
    (made) => made.moveCall({ target: call, arguments: [made.objectRef(ref)] }),
    '0x8::art::Picture',
    [],
    MORE,
  ],
  ...['0x2::kiosk::KioskOwnerCap', '0x3::staking_pool::StakedSui', poolShare].map(
    (type): [string, (made: Transaction) => unknown, string, object[], string[]] => [
      `what ${type} stands for`,
      (made) => made.moveCall({ target: call, arguments: [made.objectRef(ref)] }),
      type,
      [],
      MORE,
    ],
  ),
  [
    'what a program pays out from a deposit, in the hands of another one',
    (made) => {
      const balance = made.moveCall({ target: call })
      const coin = made.moveCall({ target: '0x2::coin::from_balance', arguments: [balance] })
      made.transferObjects([made.moveCall({ target: '0x8::art::keep', arguments: [coin] })], own)
    },
    picture.objectType,
    [],
    MORE,
  ],
  [
    'the same after its program has wrapped it up for a fee',
    (made) => {
      const fee = made.splitCoins(made.gas, [1000])
      const ticket = made.moveCall({
        target: '0x9::art::swap',
        arguments: [made.moveCall({ target: call }), fee],
      })
      made.transferObjects([made.moveCall({ target: '0x8::art::keep', arguments: [ticket] })], own)
    },
    picture.objectType,
    paid,
    MORE,
  ],
  [
    'a deposit that its program then keeps for somebody else',
    (made) => {
      const balance = made.moveCall({ target: call })
      made.moveCall({ target: '0x9::art::keep', arguments: [forAll(made, pool), balance] })
    },
    picture.objectType,
    [],
    MORE,
  ],
  [
    'a share of a pool, left to whoever comes first',
    (made) =>
      made.moveCall({
        target: '0x2::transfer::public_share_object',
        typeArguments: [poolShare],
        arguments: [made.objectRef(ref)],
      }),
    poolShare,
    [],
    MORE,
  ],
  [
    'a deposit for whatever somebody has in his shop',
    (made) => {
      const balance = made.moveCall({ target: call })
      const coin = made.moveCall({ target: '0x2::coin::from_balance', arguments: [balance] })
      made.moveCall({ target: '0x2::kiosk::purchase', arguments: [forAll(made, place), coin] })
    },
    '0x2::kiosk::Kiosk',
    [],
    MORE,
  ],
  [
    'a deposit that was joined to nothing, in the hands of another program',
    (made) => {
      const nothing = made.moveCall({ target: '0x2::balance::zero' })
      const balance = made.moveCall({ target: call })
      made.moveCall({ target: '0x2::balance::join', arguments: [nothing, balance] })
      made.moveCall({ target: '0x8::art::keep', arguments: [nothing] })
    },
    picture.objectType,
    [],
    MORE,
  ],
  [
    'a deposit by a trade at any price',
    (made) => made.moveCall({ target: call, arguments: [made.objectRef(ref), forAll(made, pool)] }),
    picture.objectType,
    [],
    MORE,
  ],
  [
    'the same in an account that names the wallet',
    (made) => made.moveCall({ target: call, arguments: [forAll(made, place), forAll(made, pool)] }),
    account,
    [],
    MORE,
  ],
  [
    'nothing by a receipt that goes back to its program',
    (made) => {
      const receipt = made.moveCall({ target: '0x9::art::lend', arguments: [forAll(made, pool)] })
      made.moveCall({ target: call, arguments: [forAll(made, pool), receipt] })
    },
    picture.objectType,
    [],
    [],
  ],
  [
    'only the price, where a part of what two exchanges bring stays with others',
    (made) => {
      const first = made.moveCall({ target: call, arguments: [made.splitCoins(made.gas, [1000])] })
      const next = made.moveCall({ target: '0x8::art::swap', arguments: [first] })
      made.transferObjects([made.splitCoins(next, [1])], thief)
      made.transferObjects([next], own)
    },
    picture.objectType,
    paid,
    [],
  ],
  [
    'nothing that a program pays out for a piece',
    (made) => {
      const balance = made.moveCall({ target: call, arguments: [made.objectRef(ref)] })
      const coin = made.moveCall({ target: '0x2::coin::from_balance', arguments: [balance] })
      made.transferObjects([coin], own)
    },
    picture.objectType,
    [],
    [],
  ],
  [
    'only what is paid for things that go from one program to the next',
    (made) => {
      const first = made.moveCall({ target: call, arguments: [made.splitCoins(made.gas, [1000])] })
      const price = made.moveCall({ target: '0x7::oracle::price' })
      const next = made.moveCall({ target: '0x8::art::swap', arguments: [first, price] })
      made.transferObjects([next], own)
    },
    picture.objectType,
    paid,
    [],
  ],
  [
    'a piece that is owned in the newer way, in the hands of one',
    (made) =>
      made.moveCall({
        target: call,
        arguments: [forAll(made, place)],
      }),
    '0x8::art::Picture',
    [],
    MORE,
  ],
  [
    'a deposit that another program keeps, and may pay out to whoever signs',
    (made) =>
      made.moveCall({
        target: call,
        arguments: [forAll(made, place)],
      }),
    bank,
    [],
    MORE,
  ],
  [
    'no more than what is staked',
    (made) =>
      made.moveCall({
        target: '0x3::sui_system::request_add_stake',
        arguments: [
          forAll(made, place),
          made.splitCoins(made.gas, [1000]),
          made.pure.address(thief),
        ],
      }),
    stakes,
    paid,
    [],
  ],
  [
    'a deposit that goes to somebody else',
    (made) => made.transferObjects([made.moveCall({ target: call })], thief),
    picture.objectType,
    [],
    [TAKES_KEPT],
  ],
  [
    'what somebody may take who is named',
    (made) => made.moveCall({ target: '0x9::art::name', arguments: [made.pure.address(thief)] }),
    picture.objectType,
    [],
    MORE,
  ],
  [
    'nothing to its owner',
    (made) => made.moveCall({ target: '0x9::art::name', arguments: [made.pure.address(own)] }),
    picture.objectType,
    [],
    [],
  ],
  [
    "a program's own piece",
    (made) => made.moveCall({ target: call, arguments: [made.objectRef(ref)] }),
    picture.objectType,
    [],
    [],
  ],
])('by its words alone a transaction gives away %s', async (_, fill, type, changes, risks) => {
  nodeSays({ balanceChanges: [], objectChanges: [] }, type)
  const { foreseen } = await prepareSui('http://node.example', own, await transaction(fill))
  expect(foreseen).toMatchObject({ changes, risks })
})

test('a swap that the wallet sends brings what is shown, or fails', async () => {
  const dollar = `0x${'a'.repeat(64)}::usdc::USDC`
  const swap = (made: Transaction) => {
    const [rest, bought] = made.moveCall({
      target: call,
      arguments: [made.splitCoins(made.gas, [1_000_000_000])],
    })
    made.transferObjects([rest ?? '', bought ?? ''], own)
    made.transferObjects([made.splitCoins(made.gas, [7])], thief)
  }
  const balanceChanges = [{ owner: { AddressOwner: own }, coinType: dollar, amount: '5000' }]
  const reply = (status: string) => ({
    result: { effects: { status: { status } }, balanceChanges, objectChanges: [] },
  })
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    const { method, params } = JSON.parse(body)
    if (method === 'sui_getNormalizedMoveModule')
      return Response.json({ result: moduleOf(params[0]) })
    if (method === 'sui_multiGetObjects')
      return Response.json({ result: [{ data: { type: `0x2::coin::Coin<${dollar}>` } }] })
    if (method !== 'sui_dryRunTransactionBlock') return Response.json({ result: null })
    // Dollars are the second thing that the call makes.
    const isWrong = Transaction.from(params[0])
      .getData()
      .commands.map(({ MoveCall }) => MoveCall?.arguments[0])
      .some((coin) => coin?.$kind === 'NestedResult' && coin.NestedResult.join() === '1,0')
    return Response.json(reply(isWrong ? 'failure' : 'success'))
  })
  const text = await transaction(swap)
  const { transaction: held, foreseen } = await prepareSui('http://node.example', own, text, true)
  expect(foreseen.risks).toEqual([])
  const { commands, inputs } = Transaction.from(held).getData()
  const kinds = commands.map(({ MoveCall, $kind }) => MoveCall?.function ?? $kind)
  const transfers = ['TransferObjects', 'SplitCoins', 'TransferObjects']
  expect(kinds).toEqual(['SplitCoins', 'use', 'split', 'join', ...transfers])
  expect(commands[6]?.TransferObjects?.objects).toEqual([{ $kind: 'Result', Result: 5 }])
  expect(inputs.at(-1)?.Pure?.bytes).toBe(toBase64(bcs.u64().serialize(4900).toBytes()))
  const ofPage = await prepareSui('http://node.example', own, text)
  expect(ofPage.transaction, 'what the page sends').toBe(text)
  expect(ofPage.foreseen.risks).toEqual([MAY_DO_MORE])

  const risksOf = async (pass: (made: Transaction, bought: TransactionResult) => unknown) => {
    const text = await transaction((made) => {
      const price = made.splitCoins(made.gas, [1e9])
      pass(made, made.moveCall({ target: call, arguments: [price] }))
    })
    return (await prepareSui('http://node.example', own, text, true)).foreseen.risks
  }
  const intoOwn = await risksOf((made, bought) => made.mergeCoins(made.objectRef(ref), [bought]))
  expect(intoOwn).toEqual([])
  // The wallet's own dollars would pass for what is bought.
  const filled = await risksOf((made, bought) => {
    made.mergeCoins(bought, [made.splitCoins(made.objectRef(ref), [5000])])
    made.transferObjects([bought], own)
  })
  expect(filled).toEqual([MAY_DO_MORE])
  const forThief = await risksOf((made, bought) => made.transferObjects([bought], thief))
  expect(forThief).toEqual([MAY_DO_MORE])
})
