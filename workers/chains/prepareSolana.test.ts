/*
 * Runs prepareSolana on transactions built with Solana Kit and compares the reported changes,
 * approvals, recipients and risks with expected ones. A test chain is started and funded once in
 * beforeAll, and the table cases send their requests to it with own as the wallet. The durable
 * nonce test replaces fetch with canned answers instead, and the last table calls readInstructions
 * directly. Because results merge decoded instructions with a simulation, the first table repeats
 * each case with a misleading simulation.
 */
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
/**
 * Token accounts are derived from owner, mint and token program, so held belongs to own and hoard
 * to thief. Instructions name these derived addresses, while expected recipients sometimes name
 * the owner and sometimes the account.
 */
const [held] = await findAssociatedTokenPda({ owner: own, mint: usdc, tokenProgram })
const [hoard] = await findAssociatedTokenPda({ owner: thief, mint: usdc, tokenProgram })
const pool = address('4vJ9JU1bJJE96FWSJKvHsmmFADCg4gpZQff4P3bkLKi')
const stake = 'BYu8Fr2L2hQcyZeci4sQQBqiN6FMxcovqhitdLDUPSHL'
/**
 * The order matters, because the stake program finds its accounts by position: withdraw passes
 * both after the recipient, and changeAuthority passes just the first.
 */
const SYSVARS = [
  'SysvarC1ock11111111111111111111111111111111',
  'SysvarStakeHistory1111111111111111111111111',
] as const
/**
 * The owner here is pool, so a transfer out of this account touches the wallet's assets only
 * through the multisig case below.
 */
const [share] = await findAssociatedTokenPda({ owner: pool, mint: usdc, tokenProgram })

let chains: Awaited<ReturnType<typeof testChains>>
beforeAll(async () => {
  chains = await testChains()
  // Version, minimum balance, both authorities, and no lock.
  const keys = [...base58.decode(own), ...base58.decode(own)]
  // The parts add up to 200 bytes, the size of a stake account: 4 + 8 + 2 * 32 + 124. Both 32-byte
  // keys are own, so the wallet alone can withdraw or hand over the stake.
  const accountData = Uint8Array.of(
    1,
    0,
    0,
    0,
    ...new Uint8Array(8),
    ...keys,
    ...new Uint8Array(124),
  )
  // The stake is written straight into the chain's table, so no stake has to be created by
  // transactions first.
  chains.db
    .prepare('insert into sol_accounts values (?, ?, ?, ?, null, null)')
    .run(stake, STAKE_PROGRAM, String(staked), accountData)
  // The expected amounts below depend on these balances: 2 SOL are 2_000_000_000 units and 7 USDC
  // are 7_000_000. The 1 USDC of thief pays for the gift in the swapped simulation.
  await chains.fund({ chain: 'SOL', address: own, amount: '2' })
  await chains.fund({ chain: 'SOL', address: own, token: 'USDC', amount: '7' })
  await chains.fund({ chain: 'SOL', address: thief, token: 'USDC', amount: '1' })
})
afterAll(() => chains.end())

/**
 * Compiles instructions into an unsigned wire transaction whose fee payer is own, which is why the
 * 5000 units of the fee appear in the expected changes.
 */
function wireOf(instructions: Instruction[]): string {
  // The mint address serves as a blockhash because both are 32 bytes in base58. The block height
  // isn't part of the compiled message.
  const lifetime = { blockhash: USDC_SOLANA as Blockhash, lastValidBlockHeight: 1n }
  const message = pipe(
    createTransactionMessage({ version: 0 }),
    (draft) => setTransactionMessageFeePayer(own, draft),
    (draft) => setTransactionMessageLifetimeUsingBlockhash(lifetime, draft),
    (draft) => appendTransactionMessageInstructions(instructions, draft),
  )
  return getBase64EncodedWireTransaction(compileTransaction(message))
}

/**
 * Passing AccountOwner gives away the whole token account with its contents, while CloseAccount
 * gives away only the right to close it, so the two cases expect different changes.
 */
const setAuthority = (authorityType: AuthorityType) =>
  getSetAuthorityInstruction({ owned: held, owner, authorityType, newAuthority: thief })

/**
 * This is the entire USDC balance of held, so the account is empty afterwards and can be closed in
 * the same transaction.
 */
const transfer = { source: held, destination: hoard, authority: owner, amount: 7_000_000n }
const fee = { units: '-5000', decimals: 9 }
const tokens = { token: USDC_SOLANA, units: '-7000000', decimals: 6 }
const ACCOUNT_GONE = '你的代币账户会交给别人控制'

/**
 * Handing over control is reported in the form of an approval. The cases add the decimals, 9 for
 * the wallet itself and 6 for its USDC account.
 */
const control = { spender: thief, tokenId: 'control', units: '1' }

// Columns are the name, instructions, changes, recipients, risks and optional approvals. When
// everything leaves, the payment of 1_999_995_000 and the fee of 5000 make 2_000_000_000, and
// closing held sends its rent of 2_039_280 too, so 2_002_039_280 are lost. The transfer must
// precede the closing, since only an empty token account can be closed. Losing the account's
// ownership costs 5000 + 2_039_280 = 2_044_280.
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
      getTransferInstruction(transfer),
    ],
    [fee, tokens],
    [thief],
    [],
  ],
  [
    'the rent of accounts that could be closed before the transaction',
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
    'all coins and tokens',
    [
      getTransferInstruction(transfer),
      getCloseAccountInstruction({ account: held, destination: thief, owner }),
      getTransferSolInstruction({ source: owner, destination: thief, amount: 1_999_995_000n }),
    ],
    [{ units: '-2002039280', decimals: 9 }, tokens],
    [thief],
    [],
  ],
  [
    'control over the wallet',
    [getAssignInstruction({ account: owner, programAddress: thief })],
    [fee],
    [],
    ['整个钱包会交给别人控制'],
    [{ ...control, decimals: 9 }],
  ],
  [
    'the wallet by turning it into a nonce account',
    [
      getAllocateInstruction({ newAccount: owner, space: 80 }),
      getInitializeNonceAccountInstruction({ nonceAccount: own, nonceAuthority: thief }),
    ],
    [fee],
    [],
    ['整个钱包会交给别人控制'],
  ],
  [
    'coins sent to a token account',
    [getTransferSolInstruction({ source: owner, destination: held, amount: 1_000_000_000n })],
    [{ ...fee, units: '-1000005000' }],
    [held],
    [],
  ],
  [
    'a token account',
    [setAuthority(AuthorityType.AccountOwner)],
    [{ ...fee, units: '-2044280' }, tokens], // including the SOL in it
    [thief],
    [ACCOUNT_GONE],
  ],
  [
    'the permission to close a token account',
    [setAuthority(AuthorityType.CloseAccount)],
    [fee],
    [],
    [ACCOUNT_GONE],
    [{ ...control, token: USDC_SOLANA, decimals: 6 }],
  ],
  [
    'an approval',
    [getApproveInstruction({ source: held, delegate: thief, owner, amount: 1n })],
    [fee],
    [],
    ['对方之后可以转走你的代币'],
    [{ token: USDC_SOLANA, spender: thief, units: '1', decimals: 6 }],
  ],
  [
    'a payment that exceeds the balance',
    [getTransferInstruction({ ...transfer, amount: 8_000_000n })],
    [],
    [],
    ['试运行没有通过,无法预先看到这笔交易会动用什么'],
  ],
])(
  'prepareSolana reports %s',
  async (_, instructions, changes, recipients, risks, approvals = []) => {
    const wire = wireOf(instructions)
    const { simulation } = await prepareSolana(`${chains.url}/chain/sol`, { wire, wallet: own })
    // Approvals are optional in a result, so a missing list counts as an empty one.
    expect({ approvals: [], ...simulation }).toEqual({ changes, approvals, recipients, risks })

    // A node can fake the result of a simulation, but not the decoded instructions.
    const gift = { source: hoard, destination: held, authority: createNoopSigner(thief) }
    // This transaction brings the wallet 1_000_000 units instead of taking anything but the fee.
    const otherTransaction = wireOf([getTransferInstruction({ ...gift, amount: 1_000_000n })])
    // Kept before the spy is installed, because calling globalThis.fetch inside the mock would
    // call the mock again.
    const realFetch = globalThis.fetch
    vi.spyOn(globalThis, 'fetch').mockImplementation((url, init) => {
      const request = JSON.parse(String(init?.body ?? '{}'))
      // Only the simulated transaction is swapped. Other requests keep their content, so
      // prepareSolana still decodes the real wire.
      if (request.method === 'simulateTransaction') request.params[0] = otherTransaction
      return realFetch(url, { ...init, body: JSON.stringify(request) })
    })
    const result = await prepareSolana(`${chains.url}/chain/sol`, { wire, wallet: own })
    vi.restoreAllMocks()
    // Either the misleading answer leads to a warning, or the terms derived from it must still
    // cover the first, honest result. In the payment case, the decoded loss of 7_000_000 has to
    // survive a simulated gain of 1_000_000. Risks are emptied so that the comparison concerns the
    // remaining effects.
    const isWarned = result.simulation.risks.length > 0
    expect(
      isWarned || isWithinTerms(termsOf(result.simulation), { ...simulation, risks: [] }),
    ).toBe(true)
  },
)

test('a durable nonce and a lost NFT are reported as risks', async () => {
  const keeper = address('CoREENxT6tW1HoK8ypY1SxRMZTcVPm7R94rH4PZNhX7d')
  // The owner's key fills bytes 1 to 32, and own follows again from byte 34. Merely searching the
  // data for the wallet's address would therefore find it both before and after the transfer.
  const nft = (keyOfOwner: string) => ({
    lamports: 1,
    owner: keeper,
    // The wallet is also the creator, and this address remains.
    data: [
      base64.encode(Uint8Array.of(1, ...base58.decode(keyOfOwner), 2, ...base58.decode(own))),
      'base64',
    ],
  })
  // Answers two kinds of requests: getMultipleAccounts gives the state before the transaction,
  // with own as the holder, and anything else counts as the simulation and gives the state after
  // it, with thief. Accounts are returned in the requested order, with null for all but hoard.
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    const { method, params } = JSON.parse(body)
    const addresses: string[] =
      method === 'getMultipleAccounts' ? params[0] : params[1].accounts.addresses
    const holder = method === 'getMultipleAccounts' ? own : thief
    const accounts = addresses.map((name) => (name === hoard ? nft(holder) : null))
    return Response.json({
      result: { value: method === 'getMultipleAccounts' ? accounts : { accounts } },
    })
  })
  // The instruction carries no data, so the loss of the item can be noticed only by comparing the
  // account before and after.
  const transferNft = {
    programAddress: keeper,
    accounts: [{ address: hoard, role: AccountRole.WRITABLE }],
  }
  // A nonce lifetime puts an instruction that advances the nonce first. Its data grow from 4 to 5
  // bytes here, and the transaction must still be recognized as one that doesn't expire.
  const message = pipe(
    createTransactionMessage({ version: 0 }),
    (draft) => setTransactionMessageFeePayer(own, draft),
    (draft) =>
      setTransactionMessageLifetimeUsingDurableNonce(
        { nonce: USDC_SOLANA as Nonce, nonceAccountAddress: held, nonceAuthorityAddress: thief },
        draft,
      ),
    (draft) => appendTransactionMessageInstructions([transferNft], draft),
    // The chain accepts a surplus byte.
    ({ instructions: [advance, ...others], ...draft }) => ({
      ...draft,
      instructions: [{ ...advance, data: Uint8Array.of(...advance.data, 0) }, ...others],
    }),
  )
  const wire = getBase64EncodedWireTransaction(compileTransaction(message))
  const { simulation } = await prepareSolana('http://node.example', { wire, wallet: own })
  vi.unstubAllGlobals()
  // The risk from the simulation comes first, then the one for the lifetime. TAKES_MORE is last:
  // the request doesn't set mayAdd, so no checks are appended that could make it unnecessary.
  expect(simulation.risks).toEqual([
    '会转走你的 NFT 或其他物品',
    '签名后不会过期,对方可以等你有更多资产时再发出',
    TAKES_MORE,
  ])
})

/**
 * The beforeAll callback above reads this constant, which works because hooks run after the whole
 * module has been evaluated.
 */
const staked = 1_000_000_000
/**
 * Builds the data as a 4-byte little-endian kind followed by its arguments. The stake account
 * comes first and the signing wallet last, with the other accounts between them in the order
 * given.
 */
const stakeInstruction = (kind: number, data: number[], ...addresses: string[]): Instruction => ({
  programAddress: address(STAKE_PROGRAM),
  accounts: [
    ...[stake, ...addresses].map((name) => ({
      address: address(name),
      role: AccountRole.WRITABLE,
    })),
    { address: own, role: AccountRole.WRITABLE_SIGNER },
  ],
  data: Uint8Array.of(kind, 0, 0, 0, ...data),
})
/**
 * The amount takes 8 bytes with the lowest first: 1_000_000_000 becomes 0, 202, 154, 59, 0, 0, 0,
 * 0.
 */
const withdraw = (to: string) =>
  stakeInstruction(
    4,
    [...new Uint8Array(new BigUint64Array([BigInt(staked)]).buffer)],
    to,
    ...SYSVARS,
  )
const payThief = (amount: number) =>
  getTransferSolInstruction({ source: owner, destination: thief, amount })
const changeAuthority = stakeInstruction(1, [...base58.decode(thief), 1, 0, 0, 0], SYSVARS[0])

// The number is the expected change without the fee, so a plain withdrawal gives 1_000_000_000 -
// 5000 = 999_995_000. If a payment of the same amount leaves, coins alone would net to -5000 and
// hide that the stake is gone, so the payment is reported in full, as -1_000_005_000. The
// USES_STAKE expected here comes from the decoded instructions, because prepareSolana deletes the
// simulation's own for plain ones.
test.each<[string, Instruction[], number, string[]]>([
  ['withdrawn', [withdraw(own)], staked, []],
  ['withdrawn to another address', [withdraw(thief)], 0, [USES_STAKE]],
  [
    'withdrawn while a payment of the same amount leaves',
    [withdraw(own), payThief(staked)],
    -staked,
    [USES_STAKE],
  ],
  ['transferred to another owner', [changeAuthority], 0, [USES_STAKE]],
])('the simulation shows that a stake is %s', async (_, instructions, change, risks) => {
  const request = { wire: wireOf(instructions), wallet: own }
  const { simulation } = await prepareSolana(`${chains.url}/chain/sol`, request)
  expect(simulation).toMatchObject({ changes: [{ units: String(change - 5000) }], risks })
})

const mintTokens = { mint: usdc, mintAuthority: owner, amount: 9n }

// Positive amounts in lost are losses and negative ones gains, so receiving 7_000_000 units gives
// -7_000_000. In the multisig case the authority is pool and own merely signs, yet the amount
// counts as the wallet's loss.
test.each<[string, Instruction, object]>([
  [
    'mints its own token for others',
    getMintToInstruction({ ...mintTokens, token: hoard }),
    { risks: new Set([TAKES_KEPT]) },
  ],
  [
    'mints its own token for itself',
    getMintToInstruction({ ...mintTokens, token: held }),
    { risks: new Set() },
  ],
  [
    'receives tokens from an unknown account',
    getTransferInstruction({ ...transfer, source: hoard, destination: held, authority: thief }),
    { lost: new Map([[usdc, -transfer.amount]]) },
  ],
  [
    'pays from a multisig account',
    getTransferInstruction({ ...transfer, source: share, authority: pool, multiSigners: [owner] }),
    { lost: new Map([[usdc, transfer.amount]]) },
  ],
  [
    'is assigned to a program while it is empty',
    getCreateAccountInstruction({
      payer: createNoopSigner(thief),
      newAccount: owner,
      lamports: 1n,
      space: 0,
      programAddress: thief,
    }),
    { risks: new Set([GIVES_WALLET]) },
  ],
])('readInstructions recognizes that the wallet %s', async (_, instruction, expected) => {
  // A plain token transfer names accounts but neither their mint nor, for the destination, their
  // owner. The candidates for both are passed in, as prepareSolana does with what the simulation
  // touched.
  expect(
    await readInstructions([instruction], own, { mints: [usdc], holders: [pool] }),
  ).toMatchObject(expected)
})
