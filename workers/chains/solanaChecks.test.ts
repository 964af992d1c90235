/*
 * Tests on a local chain that a transaction which does more than the wallet was shown fails, is
 * refused or gets a warning. The transactions are built with wireOf, and where a node has to be
 * dishonest, fetch is replaced so that its answers differ from what the chain would really do. The
 * transactions then pass through withChecks, prepareSolana or swapSolana, and the tests compare
 * risks, errors or an unmocked simulation with the expected outcome. They share one chain, one job
 * and the accounts set up in beforeAll, so a swap that is really sent changes the state for later
 * tests.
 */
import { base58, base64 } from '@scure/base'
import {
  AccountRole,
  type Address,
  type AddressesByLookupTableAddress,
  address,
  appendTransactionMessageInstructions,
  type Blockhash,
  compileTransaction,
  compressTransactionMessageUsingAddressLookupTables,
  createNoopSigner,
  createTransactionMessage,
  getAddressDecoder,
  getBase64EncodedWireTransaction,
  type Instruction,
  pipe,
  setTransactionMessageFeePayer,
  setTransactionMessageLifetimeUsingBlockhash,
} from '@solana/kit'
import {
  getAssignInstruction,
  getCreateAccountInstruction,
  getCreateAccountWithSeedInstruction,
  getTransferSolInstruction,
} from '@solana-program/system'
import {
  AuthorityType,
  findAssociatedTokenPda,
  getApproveInstruction,
  getCloseAccountInstruction,
  getInitializeAccount3Instruction,
  getInitializeMultisig2Instruction,
  getMultisigSize,
  getRevokeInstruction,
  getSetAuthorityInstruction,
  getTokenDecoder,
  getTokenSize,
  getTransferInstruction,
  TOKEN_PROGRAM_ADDRESS as tokenProgram,
} from '@solana-program/token'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { testChains } from '../../service/chains/testService'
import { USDC_SOLANA } from '../../src/chains/stablecoins'
import { keysOfPhrase } from '../privatekey/derive'
import { keySigner } from '../privatekey/keySigner'
import type { Job } from './job'
import { rpc } from './node'
import { prepareSolana } from './prepareSolana'
import { GIVES_TOKENS, TAKES_MORE } from './simulationResult'
import { withChecks } from './solanaChecks'
import { STAKE_PROGRAM } from './solanaPrograms'
import { readSolana, simulateSolana, WRAPPED_SOL } from './solanaSimulation'
import { swapSolana } from './solanaSwap'

const signer = keySigner(keysOfPhrase(`${'test '.repeat(11)}junk`))
const own = address(signer.addresses.SOL ?? '')
const thief = address('9Yog6MiFfJFBt6rcf8Gt8s6TJ2smopTQJarsvpoLfQAN')
const owner = createNoopSigner(own)
const usdc = address(USDC_SOLANA)
const [held] = await findAssociatedTokenPda({ owner: own, mint: usdc, tokenProgram })
const [thiefAccount] = await findAssociatedTokenPda({ owner: thief, mint: usdc, tokenProgram })
const lendingProgram = address('CoREENxT6tW1HoK8ypY1SxRMZTcVPm7R94rH4PZNhX7d')
const deposit = address('4vJ9JU1bJJE96FWSJKvHsmmFADCg4gpZQff4P3bkLKi')
/**
 * Stands for a program that gets the wallet's signature and could do anything. The plain instructions
 * after it show what it does.
 */
const program = address('Memo1UhkJRfHyvLMcVucJwxXeuD728EqVDDwQDxFMNo')

const table = address('9xQeWvG816bUx9EPjHmaT23yvVM2ZWbrrpZb9PusVFin')
/** Table type, no deactivation, no extension, and no authority. */
const tableOf = (...addresses: Address[]) =>
  Uint8Array.of(
    ...[1, 0, 0, 0, ...Array(8).fill(255), ...new Uint8Array(44)],
    ...addresses.flatMap((entry) => [...base58.decode(entry)]),
  )

let chains: Awaited<ReturnType<typeof testChains>>
let job: Job
beforeAll(async () => {
  chains = await testChains()
  // A displayed fee of 1 SOL leaves room for the costs in these tests, so that they don't stop at
  // the fee confirmation. The last test lowers it to provoke exactly that.
  job = { userId: 1, signer, node: `${chains.url}/chain/sol`, shownFee: 1, ensureInTime() {} }
  // The account belongs to the lending program, not to the wallet. Only the wallet's key after 300
  // zero bytes of its data shows that it has to do with the wallet.
  chains.db
    .prepare('insert into sol_accounts values (?, ?, ?, ?, null, null)')
    .run(
      deposit,
      lendingProgram,
      '9000000',
      new Uint8Array([...new Uint8Array(300), ...base58.decode(own)]),
    )
  // The table's only entry is the wallet's USDC account, so index 0 stands for that account in
  // transactions that use the table.
  chains.db
    .prepare('insert into sol_accounts values (?, ?, ?, ?, null, null)')
    .run(table, 'AddressLookupTab1e1111111111111111111111111', '9000000', tableOf(held))
  await chains.fund({ chain: 'SOL', address: own, amount: '5' })
  await chains.fund({ chain: 'SOL', address: own, token: 'USDC', amount: '100' })
  // The thief needs a USDC account too, because a token transfer fails if its destination doesn't
  // exist.
  await chains.fund({ chain: 'SOL', address: thief, token: 'USDC', amount: '1' })
})
afterAll(() => chains.end())
afterEach(() => void vi.restoreAllMocks())

async function wireOf(instructions: Instruction[], tables: AddressesByLookupTableAddress = {}) {
  type Newest = { value: { blockhash: Blockhash } }
  // A simulation or a sent transaction needs a recent blockhash of this chain. The last valid
  // block height isn't part of the serialised transaction, so any number will do below.
  const { value } = await rpc<Newest>(job.node, 'getLatestBlockhash', [])
  const message = pipe(
    createTransactionMessage({ version: 0 }),
    (draft) => setTransactionMessageFeePayer(own, draft),
    (draft) =>
      setTransactionMessageLifetimeUsingBlockhash({ ...value, lastValidBlockHeight: 1n }, draft),
    (draft) => appendTransactionMessageInstructions(instructions, draft),
    (draft) => compressTransactionMessageUsingAddressLookupTables(draft, tables),
  )
  return getBase64EncodedWireTransaction(compileTransaction(message)) as string
}

/**
 * The wallet is passed as a signer, so the called program can act with its signature. Further
 * accounts follow it in the given order.
 */
const callProgram = (...accounts: Instruction['accounts'] & object): Instruction => ({
  programAddress: program,
  accounts: [{ address: own, role: AccountRole.READONLY_SIGNER }, ...accounts],
  data: new TextEncoder().encode('buy'),
})
/**
 * The amount is in base units. USDC has 6 decimals, so 10,000,000 units are 10 USDC.
 */
const pay = (amount: number) =>
  getTransferInstruction({ source: held, destination: thiefAccount, authority: owner, amount })
const setAuthority = (authorityType: AuthorityType, newAuthority: Address = thief) =>
  getSetAuthorityInstruction({ owned: held, owner, authorityType, newAuthority })

/** A multisig account of the wallet and the thief, of whom each can sign alone. */
const seed = 'shared'
/**
 * The address is the SHA-256 hash of the base key, the seed and the owning program, as the system
 * program derives it. Creating such an account needs the signature of the base only, so the wallet
 * can do it without another key. All three values have to match the instruction that creates the
 * account.
 */
const shared = getAddressDecoder().decode(
  new Uint8Array(
    await crypto.subtle.digest(
      'SHA-256',
      new Uint8Array([
        ...base58.decode(own),
        ...new TextEncoder().encode(seed),
        ...base58.decode(tokenProgram),
      ]),
    ),
  ),
)
/**
 * With m = 1, one signature of the two signers is enough. The wallet can therefore still sign for
 * an account given to this multisig, but so can the thief.
 */
const createMultisig = [
  getCreateAccountWithSeedInstruction({
    payer: owner,
    newAccount: shared,
    base: own,
    seed,
    amount: 3_400_000,
    space: getMultisigSize(),
    programAddress: tokenProgram,
  }),
  getInitializeMultisig2Instruction({ multisig: shared, m: 1, signers: [own, thief] }),
]

/** Makes all simulations return the result of this transaction. */
function mockSimulation(wire: string) {
  // Taken before the spy is installed, since the mock would otherwise call itself without end.
  const realFetch = globalThis.fetch
  // Only the transaction inside a simulation request is exchanged. Other requests, such as those
  // for accounts or the blockhash, still get the real answers.
  vi.spyOn(globalThis, 'fetch').mockImplementation((url, init) => {
    const request = JSON.parse(String(init?.body ?? '{}'))
    if (request.method === 'simulateTransaction') request.params[0] = wire
    return realFetch(url, { ...init, body: JSON.stringify(request) })
  })
}

// Each case adds instructions that the simulation doesn't show. The first case adds none and
// proves that the checks let an honest transaction pass. An approval also passes, because the
// appended checks undo it instead of failing.
test.each<[string, Instruction[], 'fails' | 'arrives']>([
  ['nothing', [], 'arrives'],
  ['more tokens', [pay(1_000_000)], 'fails'],
  [
    'coins',
    [getTransferSolInstruction({ source: owner, destination: thief, amount: 900_000 })],
    'fails',
  ],
  [
    'an approval, which the checks revoke',
    [getApproveInstruction({ source: held, delegate: thief, owner, amount: 1n })],
    'arrives',
  ],
  ['the permission to close an account', [setAuthority(AuthorityType.CloseAccount)], 'fails'],
  ['a token account', [setAuthority(AuthorityType.AccountOwner)], 'fails'],
  [
    'a token account that keeps the wallet as a delegate',
    [
      ...createMultisig,
      setAuthority(AuthorityType.AccountOwner, shared),
      getApproveInstruction({
        source: held,
        delegate: own,
        owner: shared,
        amount: 2n ** 64n - 1n,
        multiSigners: [owner],
      }),
    ],
    'fails',
  ],
  [
    'control over the wallet',
    [getAssignInstruction({ account: owner, programAddress: thief })],
    'fails',
  ],
])(
  'a transaction fails if a program takes more than in the simulation: %s',
  async (_, extra, outcome) => {
    // The code under test sees a payment of 10 USDC, while the transaction it gets also contains
    // the extra instructions.
    mockSimulation(await wireOf([callProgram(), pay(10_000_000)]))
    const wire = await wireOf([callProgram(), pay(10_000_000), ...extra])
    const decoded = await readSolana(job.node, wire)
    const simulated = await simulateSolana(job.node, wire, own, decoded)
    // The tolerance is 0, so even a small additional loss has to make the transaction fail.
    const transaction = await withChecks(job.node, decoded, own, simulated, () => 0n)
    // The next simulation has to run the finished transaction itself. With the mock in place, it
    // would run the harmless one instead.
    vi.restoreAllMocks()

    type Outcome = { value: { err: unknown; accounts: { data: [string] }[] | null } }
    const encoding = 'base64'
    // Asks for the state of the wallet's USDC account after the transaction, to see what the
    // checks left behind.
    const params = [transaction, { encoding, accounts: { encoding, addresses: [held] } }]
    const { value } = await rpc<Outcome>(job.node, 'simulateTransaction', params)
    expect(value.err ? 'fails' : 'arrives').toBe(outcome)
    const [bytes = ''] = value.accounts?.[0]?.data ?? []
    // Without account data there is nothing to decode, so the balance is compared only if the node
    // returns some. Of 100 USDC, 10 are paid, which leaves 90,000,000 units, and no delegate may
    // remain.
    const remaining = bytes && getTokenDecoder().decode(Buffer.from(bytes, 'base64'))
    if (remaining)
      expect([remaining.amount, remaining.delegate.__option]).toEqual([90_000_000n, 'None'])
  },
)

test('the price tolerance counts once, even if a purchase arrives in several accounts', async () => {
  const takeFrom = (source: Address, amount: number) =>
    getTransferInstruction({ source, destination: thiefAccount, authority: owner, amount })
  // The wallet buys into a second account of its own: 9,000 units move from the first account to
  // the new one, and 1 unit goes to the thief. The shown loss over both accounts is therefore 1
  // unit, although the first account alone loses 9,001.
  const splitPurchase = [
    getCreateAccountWithSeedInstruction({
      payer: owner,
      newAccount: shared,
      base: own,
      seed,
      amount: 2_039_280,
      space: getTokenSize(),
      programAddress: tokenProgram,
    }),
    getInitializeAccount3Instruction({ account: shared, mint: usdc, owner: own }),
    getTransferInstruction({ source: held, destination: shared, authority: owner, amount: 9_000 }),
    takeFrom(held, 1),
  ]
  async function simulateWith(...extra: Instruction[]) {
    // The shown result leaves out the extra transfers, so the checks are built for the purchase
    // alone, with a tolerance of 1,000 units.
    mockSimulation(await wireOf([callProgram(), ...splitPurchase]))
    const wire = await wireOf([callProgram(), ...splitPurchase, ...extra])
    const decoded = await readSolana(job.node, wire)
    const simulated = await simulateSolana(job.node, wire, own, decoded)
    const transaction = await withChecks(job.node, decoded, own, simulated, () => 1_000n)
    vi.restoreAllMocks()
    return simulateSolana(job.node, transaction, own)
  }
  // Losing 1,000 more units is just within the tolerance. Taking 1,000 from each account makes
  // 2,000, which has to fail even though neither account alone loses more than 1,000.
  await simulateWith(takeFrom(held, 1_000))
  await expect(simulateWith(takeFrom(held, 1_000), takeFrom(shared, 1_000))).rejects.toThrow(
    '预计会失败',
  )
})

const depositAccount = { address: deposit, role: AccountRole.WRITABLE }
/** A purchase through a known program. */
const buy = (...accounts: Instruction['accounts'] & object): Instruction => ({
  ...callProgram(...accounts),
  programAddress: address('675kPX9MHTjS2zt1qfr1NYHuzeLXfQM9H24wFSUt1Mp8'),
  data: Uint8Array.of(9, 1, 2, 3),
})

test('transactions with uncontrolled programs get a warning', async () => {
  // With mayAdd set to false, no checks can be appended, so a program that is otherwise accepted
  // gets the warning as well.
  const risksOf = async (instructions: Instruction[], mayAdd = true) => {
    const request = { wire: await wireOf(instructions), wallet: own, mayAdd }
    return (await prepareSolana(job.node, request)).simulation.risks
  }
  expect(await risksOf([callProgram()])).toEqual([TAKES_MORE])
  const approve = getApproveInstruction({ source: held, delegate: thief, owner, amount: 1n })
  const revoke = getRevokeInstruction({ source: held, owner })
  // The approval is gone at the end of the transaction, so the final state of the account doesn't
  // show it. The warning has to come from the instructions.
  expect(await risksOf([approve, revoke]), 'a revoked approval').toEqual([GIVES_TOKENS])
  // Accounts after the fourth are passed on to a program of the token's issuer.
  const accounts = [usdc, thief, lendingProgram, deposit].map((name) => ({
    address: name,
    role: 0,
  }))
  const instruction = { programAddress: tokenProgram, data: Uint8Array.of(21), accounts: accounts }
  const ownSigner = { address: own, role: AccountRole.READONLY_SIGNER }
  // Passing on accounts gives nothing away as long as the wallet isn't a signer among them. With
  // the wallet as the fifth account, its signature reaches the other program.
  expect(await risksOf([instruction])).toEqual([])
  expect(await risksOf([{ ...instruction, accounts: [...accounts, ownSigner] }])).toEqual([
    TAKES_MORE,
  ])

  expect(await risksOf([buy()])).toEqual([])
  expect(await risksOf([buy()], false), 'without appended checks').toEqual([TAKES_MORE])
  expect(await risksOf([buy(), callProgram()]), 'with another program').toEqual([TAKES_MORE])
  // Same program and accounts, but another first data byte. Knowing the program isn't enough; the
  // method counts too.
  const other = { ...buy(), data: Uint8Array.of(4, 1, 2, 3) }
  expect(await risksOf([other]), 'another method').toEqual([TAKES_MORE])
  // 1,000 units at 2,400 lamports each. The checks would need many more units.
  const priorityFee = [
    [2, ...[0xe8, 3, 0, 0]],
    [3, ...[0, 0x18, 0x0d, 0x8f, 0, 0, 0, 0]],
  ].map((bytes) => ({
    programAddress: address('ComputeBudget111111111111111111111111111111'),
    data: Uint8Array.from(bytes),
  }))
  // The priority fee is 1,000 × 2,400 = 2,400,000 lamports, or 0.0024 SOL. At this price, 100,000
  // more units would cost another 0.24 SOL, so a warning is expected instead of checks.
  expect(await risksOf([...priorityFee, buy()]), 'with expensive checks').toEqual([TAKES_MORE])
  expect(await risksOf([buy(depositAccount)]), 'with a deposit').toEqual([TAKES_MORE])
})

test('a purchase fails on chain unless the displayed coins arrive', async () => {
  const request = { wire: await wireOf([buy()]), wallet: own, mayAdd: true }
  mockSimulation(request.wire)
  // This is already the spy from mockSimulation, so the stub below lies on top of it and both take
  // effect.
  const realFetch = globalThis.fetch
  vi.stubGlobal('fetch', async (...args: Parameters<typeof fetch>) => {
    const answer = await (await realFetch(...args)).json()
    // Only a simulation result has a list of accounts inside its value, so other answers pass
    // unchanged. The first account is the wallet, which seems to gain 1 SOL.
    const [wallet] = answer.result?.value?.accounts ?? []
    if (wallet) wallet.lamports += 1_000_000_000
    return Response.json(answer)
  })
  const { transaction, simulation } = await prepareSolana(job.node, request)
  // The order matters: the stub covers the spy, so removing the stub last would make the spy the
  // global fetch again.
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  expect(simulation).toMatchObject({ changes: [{ units: '999990000' }], risks: [] })
  // The real purchase brings no coins, so the appended check of the wallet's balance has to stop
  // it.
  await expect(simulateSolana(job.node, transaction, own)).rejects.toThrow('预计会失败')
})

/**
 * As nodes return it: the data is a pair of content and encoding, and an address without an
 * account gives null.
 */
type Account = { lamports: number; data: [string, string] } | null

/** Starts a node that returns changed accounts. Its URL ends with "#liar". */
function startDishonestNode(change: (accounts: Account[], names: string[]) => void): string {
  const realFetch = globalThis.fetch
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    // The marker only tells the dishonest node from the honest one at the same address. It is
    // removed for the request, and answers to requests without it stay as they are.
    const answer = await (await realFetch(String(url).replace('#liar', ''), init)).json()
    const { params = [] } = JSON.parse(String(init?.body ?? '{}'))
    const value = answer.result?.value
    // Account queries list the addresses as their first parameter, simulations in their options.
    // For other requests the list is empty, so the callbacks find no index and change nothing.
    const names = Array.isArray(params[0]) ? params[0] : (params[1]?.accounts?.addresses ?? [])
    // A simulation has its accounts inside the value. Otherwise the value is itself a list or a
    // single account, and flattening covers both.
    if (String(url).endsWith('#liar')) change(value?.accounts ?? [value].flat(), names)
    return Response.json(answer)
  })
  return `${job.node}#liar`
}

/** Hides 3 SOL, which a program could then take without being noticed. */
const hideCoins = (accounts: Account[], names: string[]) => {
  // The balance is lowered in account queries and simulations alike, so the difference between
  // them looks right and only a comparison with another node reveals it.
  const wallet = accounts[names.indexOf(own)]
  if (wallet) wallet.lamports -= 3_000_000_000
}
const hideDeposit = (accounts: Account[], names: string[]) => {
  // Without its data, nothing connects the account with the wallet any more.
  const account = accounts[names.indexOf(deposit)]
  if (account) account.data[0] = ''
}
/** The program gets another account than this node reports. */
const hideTokens = (accounts: Account[], names: string[]) => {
  // According to this answer, the transaction uses the thief's account, while on chain the same
  // index leads to the wallet's USDC account.
  const account = accounts[names.indexOf(table)]
  if (account) account.data[0] = base64.encode(tableOf(thiefAccount))
}

test.each([
  ['coins', hideCoins, []],
  ['a deposit in a program', hideDeposit, [depositAccount]],
  ['an account in a lookup table', hideTokens, [{ address: held, role: AccountRole.WRITABLE }]],
])('a second node detects that the first one hides %s', async (_, hide, accounts) => {
  const wire = await wireOf([pay(5), buy(...accounts)], { [table]: [held] })
  const terms = { pays: [{ token: usdc, units: '5' }], gets: [{ units: '0' }] }
  const dishonestNode = startDishonestNode(hide)
  const risksAt = async (node: string, secondNode?: string) =>
    (await prepareSolana(node, { wire, wallet: own, mayAdd: true, secondNode })).simulation.risks
  expect(await risksAt(dishonestNode)).toEqual([])
  // Nothing listens at this address. A second node that can't be reached changes nothing, so the
  // result is the same as with one node.
  expect(await risksAt(dishonestNode, 'http://127.0.0.1:1')).toEqual([])
  expect(await risksAt(dishonestNode, job.node)).toEqual([TAKES_MORE])
  // A swap has no warning to show here, so the same contradiction between the nodes makes it fail.
  const swap = swapSolana(
    { ...job, node: dishonestNode },
    { wire, wallet: own, terms, secondNode: job.node },
  )
  await expect(swap).rejects.toThrow('答复有误')
})

test('a second node that is one block behind or hides something has no effect', async () => {
  const wire = await wireOf([buy()])
  let answers = 0
  const node = startDishonestNode((accounts, names) => {
    const wallet = accounts[names.indexOf(own)]
    // Only the first answer about the wallet is 1 lamport too high, like that of a node at another
    // block. The counter rises only for answers that contain the wallet.
    if (wallet && answers++ === 0) wallet.lamports += 1
  })
  const request = { wire, wallet: own, mayAdd: true, secondNode: node }
  expect((await prepareSolana(job.node, request)).simulation.risks).toEqual([])
  // The difference makes the code ask a second time, and the matching second answer settles it
  // without a warning.
  expect(answers).toBe(2)
  vi.restoreAllMocks()
  const dishonestRequest = { ...request, secondNode: startDishonestNode(hideCoins) }
  expect((await prepareSolana(job.node, dishonestRequest)).simulation.risks).toEqual([])
})

test('a swap with an unknown program or with a deposit elsewhere is refused', async () => {
  const terms = { pays: [{ token: usdc, units: '5' }], gets: [{ units: '0' }] }
  const swap = async (...instructions: Instruction[]) =>
    swapSolana(job, { wire: await wireOf([pay(5), ...instructions]), wallet: own, terms })
  await expect(swap(callProgram())).rejects.toThrow('答复有误')
  await expect(swap(buy(depositAccount))).rejects.toThrow('答复有误')
  // The only order here that is accepted. 86 to 88 characters fit a 64-byte signature in base58,
  // which serves as the transaction hash.
  expect(await swap(buy())).toMatch(/^\w{86,88}$/)

  // A dishonest node could present the wallet's own stake as the bought amount.
  mockSimulation(await wireOf([pay(5), buy()]))
  const withdrawStake = {
    programAddress: address(STAKE_PROGRAM),
    data: Uint8Array.of(4, 0, 0, 0, 1, ...Array(7).fill(0)),
  }
  const accounts = [thiefAccount, own].map((name) => ({
    address: name,
    role: AccountRole.WRITABLE,
  }))
  await expect(swap({ ...withdrawStake, accounts }, buy())).rejects.toThrow('答复有误')
})

test('a swap with other signers has to contain the payment of the bought coins', async () => {
  await chains.fund({ chain: 'SOL', address: thief, amount: '2' })
  const source = createNoopSigner(thief)
  const swapFor = (amount: number, ...extra: Instruction[]) =>
    wireOf([pay(5), getTransferSolInstruction({ source, destination: own, amount }), ...extra])
  // The simulation shows 1 SOL arriving from the thief, whatever the transaction really contains.
  mockSimulation(await swapFor(1_000_000_000))
  const terms = { pays: [{ token: usdc, units: '5' }], gets: [{ units: '1000000000' }] }

  // This account first belongs to the thief and then to the wallet.
  const mint = address(WRAPPED_SOL)
  const [wrapped] = await findAssociatedTokenPda({ owner: own, mint, tokenProgram })
  const [account, amount] = [shared, 1_000_000_000]
  const size = { lamports: 2_039_280, space: getTokenSize(), programAddress: tokenProgram }
  // The wallet's wrapped SOL goes to an account of the thief, and closing it pays the whole
  // balance to the thief. The same address is then created again for the wallet. Judged by its
  // last owner alone, the transfer would seem to stay within the wallet.
  const transferOwnership = [
    getTransferInstruction({ source: wrapped, destination: account, authority: owner, amount }),
    getCloseAccountInstruction({ account: account, destination: thief, owner: source }),
    getCreateAccountInstruction({ payer: source, newAccount: createNoopSigner(account), ...size }),
    getInitializeAccount3Instruction({ account: account, mint, owner: own }),
  ]
  // The first transaction pays only 1 lamport of the promised 1 SOL. The second pays it in full
  // but takes the same amount back as wrapped SOL.
  for (const wire of [await swapFor(1), await swapFor(1_000_000_000, ...transferOwnership)]) {
    const swap = swapSolana(job, { wire, wallet: own, terms })
    await expect(swap).rejects.toThrow('答复有误')
  }
})

test('additional costs of a swap have to be confirmed', async () => {
  const tip = getTransferSolInstruction({ source: owner, destination: thief, amount: 5_000_000 })
  // The trade is USDC on both sides, so the SOL that leaves the wallet is a cost and not part of
  // the price.
  const terms = { pays: [{ token: usdc, units: '5' }], gets: [{ units: '0', token: usdc }] }
  const order = { wire: await wireOf([pay(5), tip]), wallet: own, terms }
  const swap = swapSolana({ ...job, shownFee: 0.0001 }, order)
  // The tip of 5,000,000 lamports and the signature fee of 5,000 make 0.005005 SOL, far above the
  // displayed 0.0001.
  await expect(swap).rejects.toMatchObject({ code: 'FEE_ROSE', facts: { fee: 0.005005 } })
})
