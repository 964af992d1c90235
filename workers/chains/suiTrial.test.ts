/*
 * Builds transactions locally, replaces fetch with a scripted node, and checks the warnings and
 * sums that prepareSui returns. The first table keeps the transaction the same and varies what the
 * trial reports. The second keeps the trial empty and varies the commands, so what it expects has
 * to come from reading the transaction itself. The last test has coins come in for a payment.
 * nodeSays has to run before prepareSui, whose questions would otherwise meet the stub of an
 * earlier test or the network.
 */
import { Transaction } from '@mysten/sui/transactions'
import { expect, test, vi } from 'vitest'
import { MAY_DO_MORE } from './foreseen'
import { prepareSui } from './suiTrial'

/**
 * Full length of 64 digits, because senders and holders are compared as plain strings and a short
 * form would not match.
 */
const own = `0x${'1'.repeat(64)}`
const thief = `0x${'2'.repeat(64)}`
const piece = `0x${'3'.repeat(64)}`
const place = `0x${'4'.repeat(64)}`
const digest = '11111111111111111111111111111111'

/**
 * Package 0x9 lies outside the 0x1 to 0x3 that isOfChain accepts. The scripted node answers null
 * for its module, so isLimited cannot vouch for the call, and cases that use it expect MORE.
 */
const call = '0x9::art::use'
/**
 * Becomes an owned input with the id of `piece`, which is how broughtAlong links a reported change
 * to something the wallet put in.
 */
const ref = { objectId: piece, version: 1, digest }

/**
 * Set anew by each `transaction` call and read once `fill` has run, so a case can change the fee
 * or its payer from inside its callback.
 */
let budget: number
let payer: string
async function transaction(fill: (made: Transaction) => unknown) {
  const made = new Transaction()
  budget = 1_000_000
  payer = own
  // Has to stand between the defaults above and the setters below: earlier, its changes to budget
  // and payer would be overwritten; later, they would be ignored.
  fill(made)
  made.setSender(own)
  made.setGasOwner(payer)
  made.setGasPrice(1000)
  made.setGasBudget(budget)
  // With sender, price, budget and payment all given, build() has nothing left to look up and
  // works without a client.
  made.setGasPayment([{ objectId: `0x${'5'.repeat(64)}`, version: 1, digest }])
  return Buffer.from(await made.build()).toString('base64')
}

/** What a node says of a trial, and of the object that is used in it. */
function nodeSays(trial: object, type: string) {
  // Answers any address by the method name alone, and stays in place until the next nodeSays
  // replaces it.
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    const { method, params } = JSON.parse(body)
    // Both answers are built for every request, whichever method it names. For a dry run params[0]
    // is the transaction string, which has a length but no map; spreading it first keeps that from
    // throwing.
    const answers: Record<string, unknown> = {
      sui_dryRunTransactionBlock: { effects: { status: { status: 'success' } }, ...trial },
      sui_multiGetObjects: params[0]?.length && [...params[0]].map(() => ({ data: { type } })),
    }
    // Other methods get null, as for a module that nobody knows.
    return Response.json({ jsonrpc: '2.0', id: 1, result: answers[method] ?? null })
  })
}

const picture = { objectId: piece, objectType: '0x9::art::Picture' }
const coin = { objectId: piece, objectType: '0x2::coin::Coin<0x2::sui::SUI>' }
const stake = { objectId: piece, objectType: '0x3::staking_pool::StakedSui' }
const ofShop = { objectId: place, objectType: '0x9::shop::Shelf' }

const stakes = '0x3::sui_system::SuiSystemState'
/**
 * Mutable, because sharedAt passes over shared objects that a call can only read.
 */
const forAll = (made: Transaction, objectId: string) =>
  made.sharedObjectRef({ objectId, initialSharedVersion: 1, mutable: true })

/**
 * Tells the owner that an NFT or another item will be transferred away. Written out, so that a
 * changed wording fails here.
 */
const GIVES = ['会转走你的 NFT 或其他物品']
/**
 * Tells the owner that the other side's program may take more than is listed.
 */
const MORE = ['对方的程序执行时,可能转走比这里更多的资产']

/**
 * The second form of ownership that holderOf understands, beside AddressOwner.
 */
const shared = (owner: string) => ({ ConsensusAddressOwner: { owner, start_version: '1' } })
const coins = (holder: string, amount: string, coinType = '0x2::sui::SUI') => ({
  owner: { AddressOwner: holder },
  coinType,
  amount,
})

// Each row has a name, one change or a list of them, the risks expected after MORE, and balance
// changes if any. In the last row the deleted stake pays 1000000000 to `own`; tryOut leaves the
// owner out of the recipients, so nothing counts as given.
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
])('%s', async (_, change, risks, balanceChanges = []) => {
  const objectChanges = [change].flat()
  nodeSays({ balanceChanges, objectChanges }, picture.objectType)
  const text = await transaction((made) =>
    made.moveCall({ target: call, arguments: [made.objectRef(ref)] }),
  )
  const { foreseen } = await prepareSui('http://node.example', own, text)
  expect(foreseen.risks).toEqual([...MORE, ...risks])
})

/**
 * Units are negative for what leaves and not scaled: 1000 billionths of a SUI. SUI itself carries
 * no token.
 */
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
    'an amount that was joined to a smaller one',
    (made) => {
      const [little, most] = made.splitCoins(made.gas, [1, 999])
      // Moves the parts of `most` into `little`, so the transfer counts 1 + 999 = 1000.
      made.mergeCoins(little, [most])
      made.transferObjects([little], thief)
    },
    coin.objectType,
    paid,
    [],
  ],
  [
    'an amount from what the chain keeps for the address itself',
    (made) => {
      const funds = made.withdrawal({ amount: 1000 })
      const typeArguments = ['0x2::sui::SUI']
      // Not among the calls that readSui treats by name, so the 1000 counts as taken when the call
      // gets it. The later transfer finds no sum left and adds nothing.
      const redeem = { target: '0x2::coin::redeem_funds', typeArguments, arguments: [funds] }
      made.transferObjects([made.moveCall(redeem)], thief)
    },
    coin.objectType,
    paid,
    [],
  ],
  ['all coins', (made) => made.transferObjects([made.gas], thief), coin.objectType, [], GIVES],
  [
    'all of a coin that was joined to a small one',
    (made) => {
      const little = made.splitCoins(made.gas, [1])
      made.mergeCoins(little, [made.objectRef(ref)])
      made.transferObjects([little], thief)
    },
    coin.objectType,
    [],
    GIVES,
  ],
  [
    'all of a coin, joined to those of somebody who pays the fee',
    (made) => {
      made.mergeCoins(made.gas, [made.objectRef(ref)])
      // Makes the gas coin somebody else's, so whatever was joined to it goes along.
      payer = thief
    },
    coin.objectType,
    [],
    GIVES,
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
    'nothing by taking a stake back',
    (made) =>
      made.moveCall({
        target: '0x3::sui_system::request_withdraw_stake',
        arguments: [forAll(made, place), made.objectRef(ref)],
      }),
    stake.objectType,
    [],
    [],
  ],
  [
    'what a program keeps for the wallet',
    (made) => made.transferObjects([made.moveCall({ target: call })], thief),
    picture.objectType,
    [],
    MORE,
  ],
  [
    'an amount that a program gets within a coin of its own',
    (made) => {
      // A split of 0 is no payment, so the returned coin counts as something the program made.
      const coin = made.moveCall({ target: call, arguments: [made.splitCoins(made.gas, [0])] })
      // The result is the same array each time it is looked up, so the 1000 joined here is still
      // in it when the next call takes the coin.
      made.mergeCoins(coin, [made.splitCoins(made.gas, [1000])])
      made.moveCall({ target: call, arguments: [coin] })
    },
    coin.objectType,
    paid,
    MORE,
  ],
  [
    'an amount that a program gets in a list',
    (made) => {
      const elements = [made.splitCoins(made.gas, [1000])]
      made.moveCall({ target: call, arguments: [made.makeMoveVec({ elements })] })
    },
    coin.objectType,
    paid,
    MORE,
  ],
  [
    'what it may cost, where that is more than any network fee',
    (made) => {
      made.moveCall({ target: call })
      // Above MOST_FEE of 100000000, so the whole budget is listed as a loss; the default of
      // 1000000 stays below and is not listed.
      budget = 900_000_000
    },
    coin.objectType,
    [{ units: '-900000000', decimals: 9 }],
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
    [...MORE, '整个钱包会交给别人控制'],
  ],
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
    MORE,
  ],
  [
    'what the code of a new program does at once',
    (made) => made.transferObjects([made.publish({ modules: [[1]], dependencies: [] })], own),
    picture.objectType,
    [],
    MORE,
  ],
])('by its words alone a transaction gives away %s', async (_, fill, type, changes, risks) => {
  // Every object asked about gets this one type, even where a case uses two.
  nodeSays({ balanceChanges: [], objectChanges: [] }, type)
  const { foreseen } = await prepareSui('http://node.example', own, await transaction(fill))
  // Recipients are not compared here.
  expect(foreseen).toMatchObject({ changes, risks })
})

test('what a program brings for a payment may be less than in its trial', async () => {
  const balanceChanges = [coins(own, '5000', '0x9::usd::USD')]
  nodeSays({ balanceChanges, objectChanges: [] }, coin.objectType)
  const text = await transaction((made) => {
    // One SUI, a sum above zero, so readSui marks what the call returns as bought and not as a
    // deposit paid out.
    const price = made.splitCoins(made.gas, [1e9])
    made.transferObjects([made.moveCall({ target: call, arguments: [price] })], own)
  })
  const { foreseen } = await prepareSui('http://node.example', own, text)
  expect(foreseen.risks).toEqual([...MORE, MAY_DO_MORE])
})
