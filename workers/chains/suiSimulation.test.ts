import { bcs } from '@mysten/sui/bcs'
import { Transaction, type TransactionArgument } from '@mysten/sui/transactions'
import { toBase64 } from '@mysten/sui/utils'
import { expect, test, vi } from 'vitest'
import { type Coin, digestOf, objectBytes, objectType } from '../../service/chains/sui/coins'
import { prepareSui } from './suiSimulation'

const own = `0x${'1'.repeat(64)}`
const thief = `0x${'2'.repeat(64)}`
const tokenId = `0x${'3'.repeat(64)}`
const place = `0x${'4'.repeat(64)}`
const aliases = `0x${'6'.repeat(64)}`
const digest = '11111111111111111111111111111111'
const mine = { AddressOwner: own }

const call = '0x9::art::use'

const owned = { version: 1, owner: own, balance: 7000n }
const PIECE: Coin = { ...owned, id: tokenId, type: '0x9::art::Picture', isPiece: true }
const COIN: Coin = { ...owned, id: `0x${'7'.repeat(64)}`, type: '0x2::sui::SUI' }
const DOLLARS: Coin = { ...owned, id: `0x${'8'.repeat(64)}`, type: '0x9::usd::USD' }

const use = (made: Transaction, thing: Coin) =>
  made.objectRef({ objectId: thing.id, version: 1, digest: digestOf(thing) })

let budget: number
let payer: string
async function transaction(fill: (made: Transaction) => unknown) {
  const made = new Transaction()
  budget = 1_000_000
  payer = own
  fill(made)
  made.setSender(own)
  made.setGasOwner(payer)
  made.setGasPrice(1000)
  made.setGasBudget(budget)
  made.setGasPayment([{ objectId: `0x${'5'.repeat(64)}`, version: 1, digest }])
  return Buffer.from(await made.build()).toString('base64')
}

type Change = { objectId: string; objectType: string; type: string; owner?: object }

function effectsOf(changes: Change[]) {
  const cost = { computationCost: 1, storageCost: 1, storageRebate: 1, nonRefundableStorageFee: 0 }
  const changed = changes.map(({ objectId, type, owner }) => [
    objectId,
    {
      inputState: type === 'created' ? { NotExist: true } : { Exist: [[1, digest], mine] },
      outputState: owner ? { ObjectWrite: [digest, owner] } : { NotExist: true },
      idOperation: { [{ created: 'Created', deleted: 'Deleted' }[type] ?? 'None']: true },
    },
  ])
  const effects = {
    ...{ status: { Success: true }, executedEpoch: 1, gasUsed: cost, transactionDigest: digest },
    ...{ gasObjectIndex: null, eventsDigest: null, dependencies: [], lamportVersion: 2 },
    ...{ changedObjects: changed, unchangedConsensusObjects: [], auxDataDigest: null },
  }
  return toBase64(bcs.TransactionEffects.serialize({ V2: effects as never }).toBytes())
}

/** Responses of a node to a simulation and to queries about objects. */
function nodeSays(
  balanceChangesJson: object[],
  changes: Change[],
  things = [PIECE, COIN, DOLLARS],
) {
  const describe = ({ address }: { address: string }) => {
    const thing = things.find(({ id }) => id === address)
    const type = address === aliases ? '0x2::address_alias::AddressAliases' : '0x9::shop::Shop'
    return {
      ...{ address, version: 1, digest },
      owner: { __typename: 'Shared', initialSharedVersion: 1 },
      objectBcs: thing && toBase64(objectBytes(thing)),
      asMoveObject: { contents: { type: { repr: thing ? objectType(thing) : type } } },
    }
  }
  const changedObjects = changes.map(({ objectId, objectType }) => ({ objectId, objectType }))
  const effects = {
    status: 'SUCCESS',
    effectsBcs: effectsOf(changes),
    effectsJson: { changedObjects },
    balanceChangesJson,
  }
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    const { query, variables } = JSON.parse(body)
    const data = {
      simulateTransaction: { effects: { transaction: { digest, signatures: [], effects } } },
      multiGetObjects: variables.objectKeys?.map(describe),
    }
    return Response.json({ data: /^\s*query getCoinMetadata/.test(query) ? {} : data })
  })
}

const picture = { objectId: tokenId, objectType: '0x9::art::Picture' }
const coin = { objectId: tokenId, objectType: '0x2::coin::Coin<0x2::sui::SUI>' }
const stake = { objectId: tokenId, objectType: '0x3::staking_pool::StakedSui' }
const ofShop = { objectId: place, objectType: '0x9::shop::Shelf' }

const forAll = (made: Transaction, objectId: string) =>
  made.sharedObjectRef({ objectId, initialSharedVersion: 1, mutable: true })

const GIVES = ['会转走你的 NFT 或其他物品']
const MORE = ['对方的程序执行时,可能转走比这里更多的资产']

const shared = (owner: string) => ({ ConsensusAddressOwner: { owner, startVersion: 1 } })
const coins = (address: string, amount: string) => ({ address, coinType: COIN.type, amount })

test.each<[string, Change | Change[], string[], object[]?]>([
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
  [
    'a piece that anybody can use',
    { ...picture, type: 'mutated', owner: { Immutable: true } },
    GIVES,
  ],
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
  [
    'a coin that is gone, of which the node tells no type',
    { objectId: COIN.id, objectType: '', type: 'deleted' },
    [],
    [coins(thief, '7000')],
  ],
  ['a stake that is paid out', { ...stake, type: 'deleted' }, [], [coins(own, '1000000000')]],
])('%s', async (_, change, risks, balanceChanges = []) => {
  nodeSays(balanceChanges, [change].flat())
  const text = await transaction((made) =>
    made.moveCall({ target: call, arguments: [use(made, PIECE), use(made, COIN)] }),
  )
  const { simulation } = await prepareSui('http://node.example', own, text)
  expect(simulation.risks).toEqual([...MORE, ...risks])
})

const paid = [{ units: '-1000', decimals: 9 }]
const whole = [{ units: '-7000', decimals: 9 }]

// Both the node and the program claim that nothing happens.
test.each<[string, (made: Transaction) => unknown, object[], string[], Coin[]?]>([
  [
    'an amount that somebody gets',
    (made) => made.transferObjects([made.splitCoins(made.gas, [1000])], thief),
    paid,
    [],
  ],
  [
    'an amount that stays',
    (made) => made.transferObjects([made.splitCoins(made.gas, [1000])], own),
    [],
    [],
  ],
  [
    'an amount that was joined to a smaller one',
    (made) => {
      const [little, most] = made.splitCoins(made.gas, [1, 999])
      made.mergeCoins(little, [most])
      made.transferObjects([little], thief)
    },
    paid,
    [],
  ],
  [
    'an amount from what the chain keeps for the address itself',
    (made) => {
      const funds = made.withdrawal({ amount: 1000 })
      const typeArguments = ['0x2::sui::SUI']
      const redeem = { target: '0x2::coin::redeem_funds', typeArguments, arguments: [funds] }
      made.transferObjects([made.moveCall(redeem)], thief)
    },
    paid,
    [],
  ],
  ['all coins', (made) => made.transferObjects([made.gas], thief), [], GIVES],
  [
    'all of a coin that was joined to a small one',
    (made) => {
      const little = made.splitCoins(made.gas, [1])
      made.mergeCoins(little, [use(made, COIN)])
      made.transferObjects([little], thief)
    },
    [{ units: '-7001', decimals: 9 }],
    [],
  ],
  [
    'all of a coin, joined to those of somebody who pays the fee',
    (made) => {
      made.mergeCoins(made.gas, [use(made, COIN)])
      payer = thief
    },
    whole,
    [],
  ],
  [
    'all of a coin, joined to one that anybody can use',
    (made) => made.mergeCoins(forAll(made, place), [use(made, COIN)]),
    whole,
    [],
  ],
  [
    'a coin that the node calls another one',
    (made) => made.transferObjects([made.splitCoins(use(made, DOLLARS), [1000])], thief),
    [],
    GIVES,
    [{ ...DOLLARS, type: COIN.type }],
  ],
  [
    'only the price, when the rest goes back',
    (made) => {
      const typeArguments = [COIN.type]
      const send = (coin: TransactionArgument, to: string) =>
        made.moveCall({
          target: '0x2::coin::send_funds',
          typeArguments,
          arguments: [coin, made.pure.address(to)],
        })
      const coin = use(made, COIN)
      send(made.splitCoins(coin, [1000]), thief)
      send(coin, own)
    },
    paid,
    [],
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
    paid,
    [],
  ],
  [
    'nothing by taking a stake back',
    (made) =>
      made.moveCall({
        target: '0x3::sui_system::request_withdraw_stake',
        arguments: [forAll(made, place), use(made, PIECE)],
      }),
    [],
    [],
  ],
  [
    'what a program keeps for the wallet',
    (made) => made.transferObjects([made.moveCall({ target: call })], thief),
    [],
    MORE,
  ],
  [
    'an amount that a program gets within a coin of its own',
    (made) => {
      const coin = made.moveCall({ target: call, arguments: [made.splitCoins(made.gas, [0])] })
      made.mergeCoins(coin, [made.splitCoins(made.gas, [1000])])
      made.moveCall({ target: call, arguments: [coin] })
    },
    paid,
    MORE,
  ],
  [
    'an amount that a program gets in a list',
    (made) => {
      const elements = [made.splitCoins(made.gas, [1000])]
      made.moveCall({ target: call, arguments: [made.makeMoveVec({ elements })] })
    },
    paid,
    MORE,
  ],
  [
    'what it may cost, where that is more than any network fee',
    (made) => {
      made.moveCall({ target: call })
      budget = 900_000_000
    },
    [{ units: '-900000000', decimals: 9 }],
    MORE,
  ],
  [
    'the wallet, by the right to sign for it',
    (made) =>
      made.moveCall({
        target: '0x2::address_alias::add',
        arguments: [forAll(made, aliases), made.pure.address(thief)],
      }),
    [],
    [...MORE, '整个钱包会交给别人控制'],
  ],
  [
    'a piece, by a call of the chain itself',
    (made) =>
      made.moveCall({
        target: '0x2::transfer::public_transfer',
        typeArguments: [picture.objectType],
        arguments: [use(made, PIECE), made.pure.address(thief)],
      }),
    [],
    MORE,
  ],
  [
    'what the code of a new program does at once',
    (made) => made.transferObjects([made.publish({ modules: [[1]], dependencies: [] })], own),
    [],
    MORE,
  ],
])('readSui finds out that a transaction gives away %s', async (_, fill, changes, risks, lies) => {
  nodeSays([], [], lies)
  const { simulation } = await prepareSui('http://node.example', own, await transaction(fill))
  expect(simulation).toMatchObject({ changes, risks })
})

test('gains that a node reports for a plain payment are ignored', async () => {
  nodeSays([coins(own, '46000000')], [])
  const text = await transaction((made) =>
    made.transferObjects([made.splitCoins(use(made, DOLLARS), [1000])], thief),
  )
  const { simulation } = await prepareSui('http://node.example', own, text)
  expect(simulation.changes).toMatchObject([{ units: '-1000' }])
})
