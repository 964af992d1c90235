/*
 * Tests the chain through its RPC endpoint with Solana's client library, and compares the answers
 * with the balances and history of the test service. `pay` and `payToken` choose the instructions,
 * `signed` adds a blockhash and the signatures, and `send` submits the result. A submission is
 * only accepted as pending, so the tests wait for `settled` before they read new balances. They
 * share one running service and therefore create new keys each time.
 */
import {
  type Address,
  address,
  appendTransactionMessageInstructions,
  type Blockhash,
  blockhash,
  createSolanaRpc,
  createTransactionMessage,
  generateKeyPairSigner,
  getBase64EncodedWireTransaction,
  getSignatureFromTransaction,
  type Instruction,
  type KeyPairSigner,
  pipe,
  setTransactionMessageFeePayerSigner,
  setTransactionMessageLifetimeUsingBlockhash,
  signTransactionMessageWithSigners,
} from '@solana/kit'
import { getCreateAccountInstruction, getTransferSolInstruction } from '@solana-program/system'
import {
  findAssociatedTokenPda,
  getCloseAccountInstruction,
  getCreateAssociatedTokenIdempotentInstruction,
  getInitializeMint2Instruction,
  getMintSize,
  getMintToInstruction,
  getTransferCheckedInstruction,
  TOKEN_PROGRAM_ADDRESS as tokenProgram,
} from '@solana-program/token'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { USDC_SOLANA } from '../../../src/chains/stablecoins'
import { testChains, walletOf } from '../testService'

let chains: Awaited<ReturnType<typeof testChains>>
beforeAll(async () => {
  chains = await testChains()
})
afterAll(() => chains.end())

/**
 * A function, because `chains` is only set in `beforeAll`, and the first test replaces it when it
 * restarts the service.
 */
const rpc = () => createSolanaRpc(`${chains.url}/chain/sol`)

async function signed(payer: KeyPairSigner, instructions: Instruction[], named?: Blockhash) {
  const { value } = await rpc().getLatestBlockhash().send()
  // `named` replaces only the blockhash, so that a test can send a transaction whose hash this
  // chain never issued.
  const lifetime = { ...value, blockhash: named ?? value.blockhash }
  return signTransactionMessageWithSigners(
    pipe(
      createTransactionMessage({ version: 0 }),
      (message) => setTransactionMessageFeePayerSigner(payer, message),
      (message) => setTransactionMessageLifetimeUsingBlockhash(lifetime, message),
      (message) => appendTransactionMessageInstructions(instructions, message),
    ),
  )
}

type Signed = Awaited<ReturnType<typeof signed>>
const send = (transaction: Signed) =>
  rpc().sendTransaction(getBase64EncodedWireTransaction(transaction), { encoding: 'base64' }).send()

const pay = (source: KeyPairSigner, destination: Address, amount: bigint, named?: Blockhash) =>
  signed(source, [getTransferSolInstruction({ source, destination, amount })], named)

async function payToken(source: KeyPairSigner, owner: Address, amount: bigint) {
  const mint = address(USDC_SOLANA)
  const [from] = await findAssociatedTokenPda({ owner: source.address, mint, tokenProgram })
  const [to] = await findAssociatedTokenPda({ owner, mint, tokenProgram })
  // The first instruction does nothing if the recipient already has the token account. Otherwise
  // the sender pays its rent of 2039280 lamports on top of the fee. The decimals must match the
  // mint, or the checked transfer fails.
  return signed(source, [
    getCreateAssociatedTokenIdempotentInstruction({ payer: source, ata: to, owner, mint }),
    getTransferCheckedInstruction({
      source: from,
      destination: to,
      authority: source,
      mint,
      amount,
      decimals: 6,
    }),
  ])
}

test('coin and token transfers change both balances and survive a restart', async () => {
  const sender = await generateKeyPairSigner()
  const { address: recipient } = await generateKeyPairSigner()
  await chains.addStarterBalances(walletOf(sender.address))

  const coin = await send(await pay(sender, recipient, 123_456_789n))
  const token = await send(await payToken(sender, recipient, 1_500_001n))
  expect(await chains.status('SOL', coin)).toEqual({ status: 'pending', confirmations: 0 })
  // Submitting records the transfer but moves nothing. The balance changes at confirmation.
  expect(await chains.amount(recipient, 'SOL', 'SOL')).toBe('0')
  expect((await chains.settled('SOL', coin)).status).toBe('confirmed')
  await chains.settled('SOL', token)
  const { value } = await rpc().getSignatureStatuses([coin]).send()
  expect(value[0]).toMatchObject({ err: null })

  // From here on, the balances have to come from the database, because the new service starts with
  // a new runtime.
  chains = await chains.restart()
  expect(await chains.amount(recipient, 'SOL', 'SOL')).toBe('0.123456789')
  expect(await chains.amount(recipient, 'SOL', 'USDC')).toBe('1.500001')
  expect(await chains.amount(sender.address, 'SOL', 'USDC')).toBe('198.499999')
  // Two fees and the rent of the recipient's token account.
  expect(await chains.amount(sender.address, 'SOL', 'SOL')).toBe('1.874493931')
  // 2 SOL - 0.123456789 - 2 * 0.000005 - 0.00203928 = 1.874493931. The endpoint would add a fee
  // credit, but this sender has none, so it agrees with the ledger.
  expect((await rpc().getBalance(sender.address).send()).value).toBe(1_874_493_931n)
  // The newest comes first. The rent for the token account isn't listed as a transfer.
  expect(await chains.history(walletOf(recipient))).toMatchObject([
    { hash: token, from: sender.address, to: recipient, symbol: 'USDC', amount: '1.500001' },
    { hash: coin, from: sender.address, to: recipient, symbol: 'SOL', amount: '0.123456789' },
  ])
  // 1.9 SOL is more than the 1.874 that are left.
  await expect(send(await pay(sender, recipient, 1_900_000_000n))).rejects.toThrow()
})

test('sites can read the minimum balance of an account', async () => {
  expect(await rpc().getMinimumBalanceForRentExemption(165n).send()).toBe(2_039_280n)
})

test('rejected transactions change no balance', async () => {
  const sender = await generateKeyPairSigner()
  const { address: recipient } = await generateKeyPairSigner()
  await chains.fund({ chain: 'SOL', address: sender.address, amount: '1' })
  const good = await pay(sender, recipient, 600_000_000n)
  // The signature has the right length, so the transaction can still be decoded and fails at
  // verification.
  const forged = { ...good, signatures: { [sender.address]: new Uint8Array(64).fill(7) } }
  const otherChainBlockhash = blockhash('4uQeVj5tqViQh7yWWGStvkEG1Zmhx6uasJtWCJziofM')

  await expect(send(forged as unknown as Signed)).rejects.toThrow(/signature/i)
  // The amount is the whole balance, which leaves nothing for the fee of 5000 lamports.
  await expect(send(await pay(sender, recipient, 1_000_000_000n))).rejects.toThrow(/simulation/i)
  await expect(send(await pay(sender, recipient, 5n, otherChainBlockhash))).rejects.toThrow(
    /simulation/i,
  )
  // The sender has never received USDC, so the source account doesn't exist.
  await expect(send(await payToken(sender, recipient, 1n))).rejects.toThrow(/simulation/i)

  // Both are valid when they are sent, but the balance only covers one.
  const second = await pay(sender, recipient, 700_000_000n)
  await send(good)
  // The payer's signature identifies a transaction, so the same one can't be sent again, even
  // while it is pending.
  await expect(send(good)).rejects.toThrow()
  await send(second)
  expect((await chains.settled('SOL', getSignatureFromTransaction(good))).status).toBe('confirmed')
  expect((await chains.settled('SOL', getSignatureFromTransaction(second))).status).toBe('failed')
  expect(await chains.amount(recipient, 'SOL', 'SOL')).toBe('0.6')
  // The failed transaction still costs its fee: 1 - 0.6 - 2 * 0.000005 = 0.39999.
  expect(await chains.amount(sender.address, 'SOL', 'SOL')).toBe('0.39999')
})

test('a fee credit pays for transactions and cannot be transferred', async () => {
  const [sender, friend] = await Promise.all([1, 2].map(() => generateKeyPairSigner()))
  if (!sender || !friend) throw new Error('no keys')
  await chains.fund({ chain: 'SOL', address: sender.address, token: 'USDC', amount: '5' })
  // 2100000 lamports cover the fee of 5000 and the rent of 2039280 for the friend's token account.
  // The sender has no SOL of its own.
  await chains.lendFee({ name: 'first', chain: 'SOL', address: sender.address, amount: '0.0021' })
  const moving = [
    await pay(sender, friend.address, 900_000n),
    await payToken(sender, friend.address, 5n),
  ]
  // 900000 lamports are above the minimum balance of a new wallet, 890880, so the runtime itself
  // accepts the payment. It is refused because the sender's own balance would end at -900000 once
  // the credit is taken back.
  await expect(send(moving[0] as Signed)).rejects.toThrow(/simulation/i)
  const token = await send(moving[1] as Signed)
  expect((await chains.settled('SOL', token)).status).toBe('confirmed')
  expect(await chains.amount(friend.address, 'SOL', 'USDC')).toBe('0.000005')
  expect(await chains.amount(sender.address, 'SOL', 'SOL')).toBe('0')
  // The credit paid the rent and the fee, so no SOL transfer appears beside the token transfer.
  expect(await chains.history(walletOf(sender.address))).toMatchObject([{ symbol: 'USDC' }])

  // Closing an account that was opened with a fee credit pays nothing out.
  await chains.fund({ chain: 'SOL', address: friend.address, amount: '1' })
  const [account] = await findAssociatedTokenPda({
    owner: friend.address,
    mint: address(USDC_SOLANA),
    tokenProgram,
  })
  const closing = getCloseAccountInstruction({
    account,
    destination: friend.address,
    owner: friend,
  })
  // Sends the 5 units back first, because the token program only closes a token account with a
  // balance of 0.
  const back = await payToken(friend, sender.address, 5n)
  await chains.settled('SOL', await send(back))
  await chains.settled('SOL', await send(await signed(friend, [closing])))
  // The friend pays two fees of 5000 lamports. The account was stored with 1 lamport instead of
  // its rent, so closing it returns that one. With the full rent, the friend would end above 1
  // SOL.
  expect(Number(await chains.amount(friend.address, 'SOL', 'SOL'))).toBeLessThan(1)
})

test('the history stays readable after a failed creation of a token for the user', async () => {
  const [maker, coin, victim] = await Promise.all([1, 2, 3].map(() => generateKeyPairSigner()))
  if (!maker || !coin || !victim) throw new Error('no keys')
  await chains.fund({ chain: 'SOL', address: maker.address, amount: '1' })
  const mint = coin.address
  const [ata] = await findAssociatedTokenPda({ owner: victim.address, mint, tokenProgram })
  // A single transaction creates a mint, opens the victim's token account and mints 5 units into
  // it. 1461600 lamports is the rent of a mint: (82 + 128) * 6960. 255 is the largest value that
  // the decimals byte can hold.
  const making = await signed(maker, [
    getCreateAccountInstruction({
      payer: maker,
      newAccount: coin,
      lamports: 1_461_600n,
      space: getMintSize(),
      programAddress: tokenProgram,
    }),
    getInitializeMint2Instruction({ mint, decimals: 255, mintAuthority: maker.address }),
    getCreateAssociatedTokenIdempotentInstruction({
      payer: maker,
      ata,
      owner: victim.address,
      mint,
    }),
    getMintToInstruction({ mint, token: ata, mintAuthority: maker, amount: 5n }),
  ])
  // Both are valid when they are sent, but the first leaves no money for the second.
  await send(await pay(maker, victim.address, 999_000_000n))
  // Accepted, because the payment before it is still pending. Once that is confirmed, the maker
  // has 995000 lamports left, less than the rent of the mint.
  await send(making)
  const hash = getSignatureFromTransaction(making)
  expect(await chains.settled('SOL', hash)).toMatchObject({ status: 'failed' })
  const [latest] = await chains.history(walletOf(victim.address))
  // The transfer was recorded when the transaction was submitted. It stays in the history although
  // the mint was never created, so the entry has to be readable without it.
  expect(latest).toMatchObject({ hash, tokenAddress: mint, status: 'failed' })
})
