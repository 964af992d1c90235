/*
 * Checks which losses and risks prepareSui reports, with fetch replaced by a fake node. The first
 * table varies what the node says about changed objects while the transaction stays the same. The
 * second varies the transaction while the node reports no changes, so the results must come from
 * the commands themselves. The last test covers gains that a node claims for a plain payment. In
 * each test mockNode has to run before prepareSui, because it installs the answers that completing
 * and simulating rely on.
 */
import { bcs } from '@mysten/sui/bcs'
import { Transaction, type TransactionArgument } from '@mysten/sui/transactions'
import { toBase64 } from '@mysten/sui/utils'
import { expect, test, vi } from 'vitest'
import { type Coin, digestOf, objectBytes, objectType } from '../../service/chains/sui/coins'
import { prepareSui } from './suiSimulation'

/**
 * Addresses and ids are written at their full 64 digits, so they equal the normalized form in
 * results without conversion.
 */
const own = `0x${'1'.repeat(64)}`
const thief = `0x${'2'.repeat(64)}`
const nftId = `0x${'3'.repeat(64)}`
const place = `0x${'4'.repeat(64)}`
const aliases = `0x${'6'.repeat(64)}`
const digest = '11111111111111111111111111111111'
const mine = { AddressOwner: own }

/**
 * Belongs to package 0x9, which is not one of the chain's own, so rows that call it expect the
 * warning in MORE.
 */
const call = '0x9::art::use'

/**
 * The balance of 7000 explains the expected -7000 for a whole coin and -7001 for one merged with a
 * single unit.
 */
const owned = { version: 1, owner: own, balance: 7000n }
const NFT: Coin = { ...owned, id: nftId, type: '0x9::art::Picture', isPiece: true }
const COIN: Coin = { ...owned, id: `0x${'7'.repeat(64)}`, type: '0x2::sui::SUI' }
const DOLLARS: Coin = { ...owned, id: `0x${'8'.repeat(64)}`, type: '0x9::usd::USD' }

/**
 * The digest is taken from the fixture as declared here. If mockNode serves an altered object
 * under the same id, its content no longer belongs to this reference.
 */
const use = (builder: Transaction, thing: Coin) =>
  builder.objectRef({ objectId: thing.id, version: 1, digest: digestOf(thing) })

/**
 * Kept outside the function so that a row's callback can change budget and payer. Both are reset
 * before the callback runs and read after it, so a change doesn't leak into the next test.
 */
let budget: number
let payer: string
async function transaction(fill: (builder: Transaction) => unknown) {
  const builder = new Transaction()
  budget = 1_000_000
  payer = own
  fill(builder)
  builder.setSender(own)
  builder.setGasOwner(payer)
  builder.setGasPrice(1000)
  builder.setGasBudget(budget)
  // With price, budget and payment set, the transaction can be built without a client.
  builder.setGasPayment([{ objectId: `0x${'5'.repeat(64)}`, version: 1, digest }])
  return Buffer.from(await builder.build()).toString('base64')
}

type Change = { objectId: string; objectType: string; type: string; owner?: object }

function effectsOf(changes: Change[]) {
  const cost = { computationCost: 1, storageCost: 1, storageRebate: 1, nonRefundableStorageFee: 0 }
  // Translates the short change types into the states that effects contain. A created object has
  // no earlier state, and the others belonged to the wallet. Without an owner the object is gone
  // afterwards, whether deleted or wrapped. Only the id operation tells these two apart: Deleted
  // for the first, None for the second.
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
function mockNode(balanceChangesJson: object[], changes: Change[], objects = [NFT, COIN, DOLLARS]) {
  // Answers for any id. Ids without a fixture get no content and appear as a shared shop object,
  // except the alias list, which has the chain's own type.
  const describe = ({ address }: { address: string }) => {
    const object = objects.find(({ id }) => id === address)
    const type = address === aliases ? '0x2::address_alias::AddressAliases' : '0x9::shop::Shop'
    return {
      ...{ address, version: 1, digest },
      owner: { __typename: 'Shared', initialSharedVersion: 1 },
      objectBcs: object && toBase64(objectBytes(object)),
      asMoveObject: { contents: { type: { repr: object ? objectType(object) : type } } },
    }
  }
  // Object types are sent separately, because the encoded effects contain only ids and states.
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
    // One answer serves both simulations and object queries, as each reads just its own field.
    // Metadata queries get nothing, so only SUI has known decimals in these tests.
    return Response.json({ data: /^\s*query getCoinMetadata/.test(query) ? {} : data })
  })
}

const nftRef = { objectId: nftId, objectType: '0x9::art::Picture' }
/**
 * Coin and stake reuse the id of the NFT, because that id is an input of the transaction. The type
 * reported with the simulation replaces the one from the loaded object.
 */
const coin = { objectId: nftId, objectType: '0x2::coin::Coin<0x2::sui::SUI>' }
const stake = { objectId: nftId, objectType: '0x3::staking_pool::StakedSui' }
const shopObject = { objectId: place, objectType: '0x9::shop::Shelf' }

const sharedObject = (builder: Transaction, objectId: string) =>
  builder.sharedObjectRef({ objectId, initialSharedVersion: 1, mutable: true })

/**
 * The texts are spelled out and not imported, so a changed warning makes the tests fail.
 */
const GIVES = ['会转走你的 NFT 或其他物品']
const MORE = ['对方的程序执行时,可能转走比这里更多的资产']

const shared = (owner: string) => ({ ConsensusAddressOwner: { owner, startVersion: 1 } })
/**
 * A positive amount for another address makes that address a recipient, which decides whether a
 * deleted input counts as paid out.
 */
const coins = (address: string, amount: string) => ({ address, coinType: COIN.type, amount })

// Each row has the reported changes, the risks expected in addition to MORE, and optional balance
// changes. In the row of the deleted coin the type is empty, so it must come from the objects
// loaded beforehand. Otherwise the 7000 that the other address receives would make the coin look
// like an object that was given away. The withdrawn stake is deleted as well, but only the wallet
// itself receives something.
test.each<[string, Change | Change[], string[], object[]?]>([
  [
    'an NFT with a new owner has a risk',
    { ...nftRef, type: 'mutated', owner: { AddressOwner: thief } },
    GIVES,
  ],
  [
    'an NFT moved into another object has a risk',
    { ...nftRef, type: 'mutated', owner: { ObjectOwner: place } },
    GIVES,
  ],
  [
    'an NFT that becomes public has a risk',
    { ...nftRef, type: 'mutated', owner: { Immutable: true } },
    GIVES,
  ],
  ['a wrapped NFT has a risk', { ...nftRef, type: 'wrapped' }, GIVES],
  [
    'a transferred minting permission has a risk',
    {
      ...coin,
      objectType: '0x2::coin::TreasuryCap<0x9::a::A>',
      type: 'mutated',
      owner: { AddressOwner: thief },
    },
    GIVES,
  ],
  [
    'an NFT that keeps its owner has no risk',
    { ...nftRef, type: 'mutated', owner: { AddressOwner: own } },
    [],
  ],
  [
    'a transferred coin has no risk, because its amount is displayed',
    { ...coin, type: 'mutated', owner: { AddressOwner: thief } },
    [],
  ],
  [
    'an object of the program has no risk',
    { ...shopObject, type: 'mutated', owner: { ObjectOwner: place } },
    [],
  ],
  [
    'a part of an NFT with a new owner has a risk',
    [
      { ...nftRef, type: 'mutated', owner: { AddressOwner: own } },
      { ...shopObject, type: 'created', owner: { AddressOwner: thief } },
    ],
    GIVES,
  ],
  [
    'a part with the newer kind of ownership has a risk',
    [
      { ...nftRef, type: 'mutated', owner: { AddressOwner: own } },
      { ...shopObject, type: 'created', owner: shared(thief) },
    ],
    GIVES,
  ],
  [
    'an NFT with the newer kind of ownership has a risk',
    { ...shopObject, type: 'mutated', owner: shared(thief) },
    GIVES,
  ],
  [
    'a deleted coin without a type has no risk',
    { objectId: COIN.id, objectType: '', type: 'deleted' },
    [],
    [coins(thief, '7000')],
  ],
  ['a withdrawn stake has no risk', { ...stake, type: 'deleted' }, [], [coins(own, '1000000000')]],
])('%s', async (_, change, risks, balanceChanges = []) => {
  mockNode(balanceChanges, [change].flat())
  // Uses both the NFT and the coin, so that their ids count as the wallet's own inputs. The id of
  // the shop object is not among them.
  const text = await transaction((builder) =>
    builder.moveCall({ target: call, arguments: [use(builder, NFT), use(builder, COIN)] }),
  )
  const { simulation } = await prepareSui('http://node.example', own, text)
  // MORE is expected in every row because of the program call, and it comes first. The comparison
  // is exact, so an additional risk fails the test.
  expect(simulation.risks).toEqual([...MORE, ...risks])
})

/**
 * Units are signed decimal strings, with a minus for what leaves the wallet.
 */
const payment = [{ units: '-1000', decimals: 9 }]
const wholeCoin = [{ units: '-7000', decimals: 9 }]

// The node reports no changes for any of these.
test.each<[string, (builder: Transaction) => unknown, object[], string[], Coin[]?]>([
  [
    'a transferred amount',
    (builder) => builder.transferObjects([builder.splitCoins(builder.gas, [1000])], thief),
    payment,
    [],
  ],
  [
    'nothing if the wallet pays itself',
    (builder) => builder.transferObjects([builder.splitCoins(builder.gas, [1000])], own),
    [],
    [],
  ],
  [
    'an amount that was merged into a smaller coin',
    (builder) => {
      // The transferred coin starts with 1 and receives 999, so the expected 1000 is only found if
      // merges are followed.
      const [little, most] = builder.splitCoins(builder.gas, [1, 999])
      builder.mergeCoins(little, [most])
      builder.transferObjects([little], thief)
    },
    payment,
    [],
  ],
  [
    'an amount from the address balance',
    (builder) => {
      // No coin is an input here. The 1000 is known only from the withdrawal, which the system
      // call turns into a coin.
      const funds = builder.withdrawal({ amount: 1000 })
      const typeArguments = ['0x2::sui::SUI']
      const redeem = { target: '0x2::coin::redeem_funds', typeArguments, arguments: [funds] }
      builder.transferObjects([builder.moveCall(redeem)], thief)
    },
    payment,
    [],
  ],
  ['all coins', (builder) => builder.transferObjects([builder.gas], thief), [], GIVES],
  [
    'a whole coin that was merged into a small one',
    (builder) => {
      // 1 from the gas coin and 7000 from the other coin make 7001.
      const little = builder.splitCoins(builder.gas, [1])
      builder.mergeCoins(little, [use(builder, COIN)])
      builder.transferObjects([little], thief)
    },
    [{ units: '-7001', decimals: 9 }],
    [],
  ],
  [
    'a whole coin that was merged into the gas coin of another payer',
    (builder) => {
      // The gas coin belongs to the other payer here, so merging into it gives the whole 7000 away
      // without any transfer.
      builder.mergeCoins(builder.gas, [use(builder, COIN)])
      payer = thief
    },
    wholeCoin,
    [],
  ],
  [
    'a whole coin that was merged into a shared one',
    (builder) => builder.mergeCoins(sharedObject(builder, place), [use(builder, COIN)]),
    wholeCoin,
    [],
  ],
  [
    'a coin of which the node reports another type',
    (builder) =>
      builder.transferObjects([builder.splitCoins(use(builder, DOLLARS), [1000])], thief),
    [],
    GIVES,
    [{ ...DOLLARS, type: COIN.type }],
  ],
  [
    'only the price if the change is returned',
    (builder) => {
      const typeArguments = [COIN.type]
      const send = (coin: TransactionArgument, to: string) =>
        builder.moveCall({
          target: '0x2::coin::send_funds',
          typeArguments,
          arguments: [coin, builder.pure.address(to)],
        })
      // Both sends have to use this same input. 1000 of the 7000 goes to the other address, and
      // the second send returns the remaining 6000, so only 1000 is lost.
      const coin = use(builder, COIN)
      send(builder.splitCoins(coin, [1000]), thief)
      send(coin, own)
    },
    payment,
    [],
  ],
  [
    'only the staked amount',
    (builder) =>
      builder.moveCall({
        target: '0x3::sui_system::request_add_stake',
        arguments: [
          sharedObject(builder, place),
          builder.splitCoins(builder.gas, [1000]),
          builder.pure.address(thief),
        ],
      }),
    payment,
    [],
  ],
  [
    'nothing if a stake is withdrawn',
    (builder) =>
      builder.moveCall({
        target: '0x3::sui_system::request_withdraw_stake',
        arguments: [sharedObject(builder, place), use(builder, NFT)],
      }),
    [],
    [],
  ],
  [
    'deposits in a program',
    (builder) => builder.transferObjects([builder.moveCall({ target: call })], thief),
    [],
    MORE,
  ],
  [
    'an amount that was merged into a coin of a program',
    (builder) => {
      // The program receives a coin of 0 and returns one. The 1000 is merged into that later, so
      // the loss appears only if the returned coin is followed into the second call.
      const coin = builder.moveCall({
        target: call,
        arguments: [builder.splitCoins(builder.gas, [0])],
      })
      builder.mergeCoins(coin, [builder.splitCoins(builder.gas, [1000])])
      builder.moveCall({ target: call, arguments: [coin] })
    },
    payment,
    MORE,
  ],
  [
    'an amount in a list for a program',
    (builder) => {
      // The amount reaches the program inside a vector, not as a direct argument.
      const elements = [builder.splitCoins(builder.gas, [1000])]
      builder.moveCall({ target: call, arguments: [builder.makeMoveVec({ elements })] })
    },
    payment,
    MORE,
  ],
  [
    'the gas budget if it exceeds any network fee',
    (builder) => {
      builder.moveCall({ target: call })
      // 0.9 SUI has to pass the fee limit in complete, or prepareSui would throw. It is then
      // listed as a loss, unlike the default budget of 1,000,000, which no row expects.
      budget = 900_000_000
    },
    [{ units: '-900000000', decimals: 9 }],
    MORE,
  ],
  [
    'control over the wallet through an additional signer',
    (builder) =>
      builder.moveCall({
        target: '0x2::address_alias::add',
        arguments: [sharedObject(builder, aliases), builder.pure.address(thief)],
      }),
    [],
    [...MORE, '整个钱包会交给别人控制'],
  ],
  [
    'an NFT through a system call',
    (builder) =>
      builder.moveCall({
        target: '0x2::transfer::public_transfer',
        typeArguments: [nftRef.objectType],
        arguments: [use(builder, NFT), builder.pure.address(thief)],
      }),
    [],
    MORE,
  ],
  [
    'anything that the code of a new program takes',
    (builder) =>
      builder.transferObjects([builder.publish({ modules: [[1]], dependencies: [] })], own),
    [],
    MORE,
  ],
])('prepareSui reports the loss of %s', async (_, fill, changes, risks, altered) => {
  // Most rows leave out the altered objects. The undefined value then selects the default
  // fixtures.
  mockNode([], [], altered)
  const { simulation } = await prepareSui('http://node.example', own, await transaction(fill))
  // Lists must have the same length, so an unexpected change or risk fails, while additional
  // fields such as the token are ignored.
  expect(simulation).toMatchObject({ changes, risks })
})

test('gains that a node reports for a plain payment are ignored', async () => {
  // The node claims that the wallet gains 46,000,000 SUI units, although the transaction only
  // sends dollars away.
  mockNode([coins(own, '46000000')], [])
  const text = await transaction((builder) =>
    builder.transferObjects([builder.splitCoins(use(builder, DOLLARS), [1000])], thief),
  )
  const { simulation } = await prepareSui('http://node.example', own, text)
  // The single entry shows that the loss is kept and the claimed gain is dropped.
  expect(simulation.changes).toMatchObject([{ units: '-1000' }])
})
