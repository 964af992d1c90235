import { base58, base64 } from '@scure/base'
import {
  AccountRole,
  address,
  appendTransactionMessageInstructions,
  type Blockhash,
  compileTransaction,
  createNoopSigner,
  createTransactionMessage,
  getBase64EncodedWireTransaction,
  type Instruction,
  type Nonce,
  pipe,
  setTransactionMessageFeePayer,
  setTransactionMessageLifetimeUsingBlockhash,
  setTransactionMessageLifetimeUsingDurableNonce,
} from '@solana/kit'
import {
  getAllocateInstruction,
  getAssignInstruction,
  getCreateAccountInstruction,
  getInitializeNonceAccountInstruction,
  getTransferSolInstruction,
} from '@solana-program/system'
import {
  AuthorityType,
  findAssociatedTokenPda,
  getApproveInstruction,
  getCloseAccountInstruction,
  getCreateAssociatedTokenIdempotentInstruction,
  getMintToInstruction,
  getSetAuthorityInstruction,
  getTransferInstruction,
  TOKEN_PROGRAM_ADDRESS as tokenProgram,
} from '@solana-program/token'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { testChains } from '../../service/chains/testService'
import { USDC_SOLANA } from '../../src/chains/stablecoins'
import { prepareSolana } from './prepareSolana'
import { GIVES_WALLET, TAKES_KEPT, TAKES_MORE } from './simulationResult'
import { readInstructions } from './solanaInstructions'
import { STAKE_PROGRAM } from './solanaPrograms'
import { USES_STAKE } from './solanaSimulation'
import { isWithinTerms, termsOf } from './terms'

const own = address('7v91N7iZ9mNicL8WfG6cgSCKyRXydQjLh6UYBWwm6y1Q')
const thief = address('9Yog6MiFfJFBt6rcf8Gt8s6TJ2smopTQJarsvpoLfQAN')
const owner = createNoopSigner(own)
const usdc = address(USDC_SOLANA)
const [held] = await findAssociatedTokenPda({ owner: own, mint: usdc, tokenProgram })
const [hoard] = await findAssociatedTokenPda({ owner: thief, mint: usdc, tokenProgram })
const pool = address('4vJ9JU1bJJE96FWSJKvHsmmFADCg4gpZQff4P3bkLKi')
const stake = 'BYu8Fr2L2hQcyZeci4sQQBqiN6FMxcovqhitdLDUPSHL'
const SYSVARS = [
  'SysvarC1ock11111111111111111111111111111111',
  'SysvarStakeHistory1111111111111111111111111',
] as const
const [share] = await findAssociatedTokenPda({ owner: pool, mint: usdc, tokenProgram })

let chains: Awaited<ReturnType<typeof testChains>>
beforeAll(async () => {
  chains = await testChains()
  // The version, the minimum balance, both authorities, and no lock.
  const keys = [...base58.decode(own), ...base58.decode(own)]
  const kept = Uint8Array.of(1, 0, 0, 0, ...new Uint8Array(8), ...keys, ...new Uint8Array(124))
  chains.db
    .prepare('insert into sol_accounts values (?, ?, ?, ?, null, null)')
    .run(stake, STAKE_PROGRAM, String(staked), kept)
  await chains.fund({ chain: 'SOL', address: own, amount: '2' })
  await chains.fund({ chain: 'SOL', address: own, token: 'USDC', amount: '7' })
  await chains.fund({ chain: 'SOL', address: thief, token: 'USDC', amount: '1' })
})
afterAll(() => chains.end())

function wireOf(instructions: Instruction[]): string {
  const lifetime = { blockhash: USDC_SOLANA as Blockhash, lastValidBlockHeight: 1n }
  const message = pipe(
    createTransactionMessage({ version: 0 }),
    (draft) => setTransactionMessageFeePayer(own, draft),
    (draft) => setTransactionMessageLifetimeUsingBlockhash(lifetime, draft),
    (draft) => appendTransactionMessageInstructions(instructions, draft),
  )
  return getBase64EncodedWireTransaction(compileTransaction(message))
}

const giveAway = (authorityType: AuthorityType) =>
  getSetAuthorityInstruction({ owned: held, owner, authorityType, newAuthority: thief })

const take = { source: held, destination: hoard, authority: owner, amount: 7_000_000n }
const fee = { units: '-5000', decimals: 9 }
const tokens = { token: USDC_SOLANA, units: '-7000000', decimals: 6 }
const ACCOUNT_GONE = '你的代币账户会交给别人控制'

const control = { spender: thief, tokenId: 'control', units: '1' }

test.each<[string, Instruction[], object[], string[], string[], object[]?]>([
  [
    'a payment',
    [
      getCreateAssociatedTokenIdempotentInstruction({
        payer: owner,
        ata: hoard,
        owner: thief,
        mint: usdc,
      }),
      getTransferInstruction(take),
    ],
    [fee, tokens],
    [thief],
    [],
  ],
  [
    'the price of accounts that were there in the trial, and may be closed by then',
    Array.from({ length: 3 }, () =>
      getCreateAssociatedTokenIdempotentInstruction({
        payer: owner,
        ata: hoard,
        owner: thief,
        mint: usdc,
      }),
    ),
    [{ ...fee, units: String(-5000 - 2 * 2_039_280) }],
    [],
    [],
  ],
  [
    'all there is',
    [
      getTransferInstruction(take),
      getCloseAccountInstruction({ account: held, destination: thief, owner }),
      getTransferSolInstruction({ source: owner, destination: thief, amount: 1_999_995_000n }),
    ],
    [{ units: '-2002039280', decimals: 9 }, tokens],
    [thief],
    [],
  ],
  [
    'the wallet itself',
    [getAssignInstruction({ account: owner, programAddress: thief })],
    [fee],
    [],
    ['整个钱包会交给别人控制'],
    [{ ...control, decimals: 9 }],
  ],
  [
    'all coins later, as from an account for lasting signatures',
    [
      getAllocateInstruction({ newAccount: owner, space: 80 }),
      getInitializeNonceAccountInstruction({ nonceAccount: own, nonceAuthority: thief }),
    ],
    [fee],
    [],
    ['整个钱包会交给别人控制'],
  ],
  [
    'coins that somebody could lock in beside his tokens',
    [getTransferSolInstruction({ source: owner, destination: held, amount: 1_000_000_000n })],
    [{ ...fee, units: '-1000005000' }],
    [held],
    [],
  ],
  [
    'a token account',
    [giveAway(AuthorityType.AccountOwner)],
    [{ ...fee, units: '-2044280' }, tokens], // with the SOL in it
    [thief],
    [ACCOUNT_GONE],
  ],
  [
    'the right to close it',
    [giveAway(AuthorityType.CloseAccount)],
    [fee],
    [],
    [ACCOUNT_GONE],
    [{ ...control, token: USDC_SOLANA, decimals: 6 }],
  ],
  [
    'the right to spend tokens',
    [getApproveInstruction({ source: held, delegate: thief, owner, amount: 1n })],
    [fee],
    [],
    ['对方之后可以转走你的代币'],
    [{ token: USDC_SOLANA, spender: thief, units: '1', decimals: 6 }],
  ],
  [
    'more than there is',
    [getTransferInstruction({ ...take, amount: 8_000_000n })],
    [],
    [],
    ['试运行没有通过,无法预先看到这笔交易会动用什么'],
  ],
])(
  'the owner hears that a transaction takes %s',
  async (_, instructions, changes, recipients, risks, approvals = []) => {
    const wire = wireOf(instructions)
    const { simulation } = await prepareSolana(`${chains.url}/chain/sol`, { wire, wallet: own })
    expect({ approvals: [], ...simulation }).toEqual({ changes, approvals, recipients, risks })

    // A node can fake the result of a simulation, but not the decoded instructions.
    const gift = { source: hoard, destination: held, authority: createNoopSigner(thief) }
    const lie = wireOf([getTransferInstruction({ ...gift, amount: 1_000_000n })])
    const reach = globalThis.fetch
    vi.spyOn(globalThis, 'fetch').mockImplementation((url, init) => {
      const request = JSON.parse(String(init?.body ?? '{}'))
      if (request.method === 'simulateTransaction') request.params[0] = lie
      return reach(url, { ...init, body: JSON.stringify(request) })
    })
    const told = await prepareSolana(`${chains.url}/chain/sol`, { wire, wallet: own })
    vi.restoreAllMocks()
    const isWarned = told.simulation.risks.length > 0
    expect(isWarned || isWithinTerms(termsOf(told.simulation), { ...simulation, risks: [] })).toBe(
      true,
    )
  },
)

test('a durable nonce and a lost NFT are reported as risks', async () => {
  const keeper = address('CoREENxT6tW1HoK8ypY1SxRMZTcVPm7R94rH4PZNhX7d')
  const tokenId = (keyOfOwner: string) => ({
    lamports: 1,
    owner: keeper,
    // The wallet is also the creator, whose name remains.
    data: [
      base64.encode(Uint8Array.of(1, ...base58.decode(keyOfOwner), 2, ...base58.decode(own))),
      'base64',
    ],
  })
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    const { method, params } = JSON.parse(body)
    const addresses: string[] =
      method === 'getMultipleAccounts' ? params[0] : params[1].accounts.addresses
    const holder = method === 'getMultipleAccounts' ? own : thief
    const accounts = addresses.map((name) => (name === hoard ? tokenId(holder) : null))
    return Response.json({
      result: { value: method === 'getMultipleAccounts' ? accounts : { accounts } },
    })
  })
  const give = {
    programAddress: keeper,
    accounts: [{ address: hoard, role: AccountRole.WRITABLE }],
  }
  const message = pipe(
    createTransactionMessage({ version: 0 }),
    (draft) => setTransactionMessageFeePayer(own, draft),
    (draft) =>
      setTransactionMessageLifetimeUsingDurableNonce(
        { nonce: USDC_SOLANA as Nonce, nonceAccountAddress: held, nonceAuthorityAddress: thief },
        draft,
      ),
    (draft) => appendTransactionMessageInstructions([give], draft),
    // The chain accepts a surplus byte.
    ({ instructions: [advance, ...others], ...draft }) => ({
      ...draft,
      instructions: [{ ...advance, data: Uint8Array.of(...advance.data, 0) }, ...others],
    }),
  )
  const wire = getBase64EncodedWireTransaction(compileTransaction(message))
  const { simulation } = await prepareSolana('http://node.example', { wire, wallet: own })
  vi.unstubAllGlobals()
  expect(simulation.risks).toEqual([
    '会转走你的 NFT 或其他物品',
    '签名后不会过期,对方可以等你有更多资产时再发出',
    TAKES_MORE,
  ])
})

const staked = 1_000_000_000
const ofStake = (kind: number, data: number[], ...named: string[]): Instruction => ({
  programAddress: address(STAKE_PROGRAM),
  accounts: [
    ...[stake, ...named].map((one) => ({ address: address(one), role: AccountRole.WRITABLE })),
    { address: own, role: AccountRole.WRITABLE_SIGNER },
  ],
  data: Uint8Array.of(kind, 0, 0, 0, ...data),
})
const takeBack = (to: string) =>
  ofStake(4, [...new Uint8Array(new BigUint64Array([BigInt(staked)]).buffer)], to, ...SYSVARS)
const payThief = (amount: number) =>
  getTransferSolInstruction({ source: owner, destination: thief, amount })
const handOver = ofStake(1, [...base58.decode(thief), 1, 0, 0, 0], SYSVARS[0])

test.each<[string, Instruction[], number, string[]]>([
  ['taken back', [takeBack(own)], staked, []],
  ['taken back for somebody else', [takeBack(thief)], 0, [USES_STAKE]],
  ['taken back, while as much leaves', [takeBack(own), payThief(staked)], -staked, [USES_STAKE]],
  ['given into other hands', [handOver], 0, [USES_STAKE]],
])('a stake is %s', async (_, instructions, change, risks) => {
  const request = { wire: wireOf(instructions), wallet: own }
  const { simulation } = await prepareSolana(`${chains.url}/chain/sol`, request)
  expect(simulation).toMatchObject({ changes: [{ units: String(change - 5000) }], risks })
})

const make = { mint: usdc, mintAuthority: owner, amount: 9n }

test.each<[string, Instruction, object]>([
  [
    'makes more of its own token for others',
    getMintToInstruction({ ...make, token: hoard }),
    { risks: new Set([TAKES_KEPT]) },
  ],
  ['makes more for itself', getMintToInstruction({ ...make, token: held }), { risks: new Set() }],
  [
    'gets tokens from somebody of whom nothing is known',
    getTransferInstruction({ ...take, source: hoard, destination: held, authority: thief }),
    { lost: new Map([[usdc, -take.amount]]) },
  ],
  [
    'pays from what it keeps together with others',
    getTransferInstruction({ ...take, source: share, authority: pool, multiSigners: [owner] }),
    { lost: new Map([[usdc, take.amount]]) },
  ],
  [
    'becomes the account of a program, while it has no coins',
    getCreateAccountInstruction({
      payer: createNoopSigner(thief),
      newAccount: owner,
      lamports: 1n,
      space: 0,
      programAddress: thief,
    }),
    { risks: new Set([GIVES_WALLET]) },
  ],
])('the decoder finds out that the wallet %s', async (_, instruction, told) => {
  expect(
    await readInstructions([instruction], own, { mints: [usdc], holders: [pool] }),
  ).toMatchObject(told)
})
