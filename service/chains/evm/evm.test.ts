/*
 * Exercises the local EVM chains from outside: viem clients send requests to the service's HTTP
 * endpoint, and the answers of the node are compared with what the ledger reports. The tests share
 * one service in `chains`. Most of the concurrent tests send a transaction, wait for it with
 * `settled` and then read amounts or history, while fresh random accounts keep them apart. Some of
 * the later tests replace `chains` by a restart or crash, so they run one after another and build
 * new clients afterwards.
 */
import {
  type Chain,
  createWalletClient,
  encodeFunctionData,
  erc20Abi,
  getAddress,
  type Hex,
  http,
  numberToHex,
  pad,
  parseEther,
  publicActions,
} from 'viem'
import { generatePrivateKey, privateKeyToAccount } from 'viem/accounts'
import { bsc, mainnet, polygon } from 'viem/chains'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { wait } from '../../../src/platform/durations'
import { testChains, walletOf } from '../testService'

/**
 * Reassigned by tests that restart or crash the service, so code must read it at the time of use
 * and not keep a copy.
 */
let chains: Awaited<ReturnType<typeof testChains>>
beforeAll(async () => {
  chains = await testChains()
})
// The arrow function reads `chains` when the tests are over, so it ends the instance that replaced
// the first one.
afterAll(() => chains.end())

const USDT = '0x55d398326f99059fF775485246999027B3197955'
/**
 * A new key per call gives each account its own nonces and balances, which lets tests share a
 * chain without disturbing each other.
 */
const person = () => privateKeyToAccount(generatePrivateKey())

/**
 * `key` picks the route in the service and `chain` the id that gets signed, so the two must name
 * the same chain. The URL is fixed on creation: after a restart, a new client is needed. Without
 * retries, a refused request fails at once.
 */
function client(account = person(), key = 'BSC', chain: Chain = bsc) {
  const transport = http(`${chains.url}/chain/evm/${key}`, { retryCount: 0 })
  return createWalletClient({ account, chain, transport, pollingInterval: 50 }).extend(
    publicActions,
  )
}

test.concurrent('coin and token transfers change both balances exactly', async () => {
  const sender = client()
  const recipient = person().address
  const wallet = walletOf(sender.account.address)
  // The checks below rest on starting amounts of 200 USDT and 1 BNB.
  await chains.addStarterBalances(wallet)
  const changes: string[] = []
  // Registered before the transfers so that no change is missed. Tests running at the same time
  // use the same service, hence the filter by recipient.
  chains.onChange(({ address, symbol, amount }) => {
    if (address === recipient) changes.push(`${amount} ${symbol}`)
  })

  // Read before sending, as the base for the limit of two further blocks below.
  const blockNumber = await sender.getBlockNumber()
  const sentAt = Date.now()
  const coin = await sender.sendTransaction({ to: recipient, value: 123456789012345678n })
  const token = await sender.writeContract({
    address: USDT,
    abi: erc20Abi,
    functionName: 'transfer',
    args: [recipient, parseEther('0.5') + 1n],
  })
  // Both transfers have been handed in by now, yet the first one must still wait for its block.
  expect(await chains.status('BSC', coin)).toEqual({ status: 'pending', confirmations: 0 })
  expect(await chains.settled('BSC', coin)).toEqual({ status: 'confirmed' })
  // Confirmation must take noticeable time, as on a real chain. The clock started before the coin
  // transfer was sent.
  expect(Date.now() - sentAt).toBeGreaterThan(1000)
  const receipt = await sender.getTransactionReceipt({ hash: coin })
  expect(receipt.blockNumber).toBeLessThanOrEqual(blockNumber + 2n)
  // The token transfer has to settle too, or the amounts below could be read too early.
  await chains.settled('BSC', token)

  expect(await chains.amount(recipient, 'BSC', 'BNB')).toBe('0.123456789012345678')
  expect(await chains.amount(recipient, 'BSC', 'USDT')).toBe('0.500000000000000001')
  // 200 - 0.500000000000000001 leaves exactly this. A calculation with floating-point numbers
  // would lose the last digits.
  expect(await chains.amount(sender.account.address, 'BSC', 'USDT')).toBe('199.499999999999999999')
  const left = await sender.getBalance(sender.account)
  // Strictly less than the remainder, because the sender also paid the fees of both transactions.
  expect(left).toBeLessThan(parseEther('1') - 123456789012345678n)
  // The ledger's text, converted back to units, must equal the node's balance to the last unit,
  // fees included.
  expect(parseEther(await chains.amount(sender.account.address, 'BSC', 'BNB'))).toBe(left)
  // Sorting makes the order of the two notifications irrelevant, but a repeated or additional one
  // would still fail the comparison.
  expect(changes.sort()).toEqual(['0.123456789012345678 BNB', '0.500000000000000001 USDT'])
  // The newest entry comes first: the token transfer was sent after the coin transfer.
  expect(await chains.history(walletOf(recipient))).toMatchObject([
    { hash: token, symbol: 'USDT', amount: '0.500000000000000001', status: 'confirmed' },
    { hash: coin, symbol: 'BNB', from: sender.account.address, to: recipient },
  ])
})

test.concurrent('rejected transactions change no balance', async () => {
  const rich = client()
  const poor = client()
  await chains.fund({ chain: 'BSC', address: rich.account.address, amount: '1' })
  const to = person().address
  // The fee is at most 21,000 * 2 gwei = 0.000042 BNB. With gas and fees given, viem has no
  // estimate to make, so the refusal comes from sending the transaction itself.
  const fees = { gas: 21000n, maxFeePerGas: 2n * 10n ** 9n, maxPriorityFeePerGas: 0n }
  // Fields in `transfer` come last and override the defaults. Everything signed here uses nonce 0,
  // so the valid transaction can succeed later only if the rejected ones did not use up that
  // nonce.
  const sign = (transfer: object) =>
    rich.account.signTransaction({
      chainId: 56,
      nonce: 0,
      to,
      value: 5n,
      type: 'eip1559',
      ...fees,
      ...transfer,
    })
  // Signed now but sent after the rejected ones. The forged copy keeps its length and differs in
  // one hex digit, the sixth from the end.
  const good = await sign({})
  // A changed signature belongs to another signer, who has no money.
  const forged = good.slice(0, -6) + (good.at(-6) === '0' ? '1' : '0') + good.slice(-5)

  await expect(poor.sendTransaction({ to, value: 1n, ...fees })).rejects.toThrow(/funds/)
  // Each case breaks one rule. Sending 1 BNB from a balance of 1 BNB leaves nothing for the fee,
  // chain id 1 is not the 56 of this chain, and the legacy transaction carries no chain id at all.
  // A changed signature may be invalid or yield an unfunded signer, so several messages fit.
  for (const [raw, reason] of [
    [forged, /funds|invalid|decode/i],
    [await sign({ value: parseEther('1') }), /funds/],
    [await sign({ chainId: 1 }), /chain id/],
    [
      await rich.account.signTransaction({
        to,
        value: 5n,
        nonce: 0,
        gas: 21000n,
        gasPrice: 10n ** 10n,
      }),
      /replay-protected/,
    ],
    ['0x1234', /decode/],
  ] as const) {
    await expect(
      rich.sendRawTransaction({ serializedTransaction: raw as `0x${string}` }),
    ).rejects.toThrow(reason)
  }
  // Acceptance shows that the failed attempts left nonce 0 free.
  const hash = await rich.sendRawTransaction({ serializedTransaction: good })
  await chains.settled('BSC', hash)
  // Another value makes this a different transaction with the same nonce, not a repetition of the
  // one already mined.
  await expect(
    rich.sendRawTransaction({ serializedTransaction: await sign({ value: 6n }) }),
  ).rejects.toThrow(/nonce/i)
  // Exactly the 5 units of the valid transaction: none of the others reached the recipient.
  expect(await chains.amount(to, 'BSC', 'BNB')).toBe('0.000000000000000005')
})

test.concurrent('a token transfer that fails on the chain only costs the fee', async () => {
  const sender = client()
  // Coins for the fee but no USDT, so the token contract must refuse to transfer even one unit.
  await chains.fund({ chain: 'BSC', address: sender.account.address, amount: '1' })
  // The fixed gas skips the estimate, which would fail first and keep the transaction from being
  // sent.
  const hash = await sender.writeContract({
    address: USDT,
    abi: erc20Abi,
    functionName: 'transfer',
    args: [person().address, 1n],
    gas: 100_000n,
  })
  expect(await chains.settled('BSC', hash)).toMatchObject({ status: 'failed' })
  expect(Number(await chains.amount(sender.account.address, 'BSC', 'BNB'))).toBeLessThan(1)
})

test.concurrent('coins forwarded by a contract appear in the history and the balance', async () => {
  const sender = client()
  await chains.fund({ chain: 'BSC', address: sender.account.address, amount: '1' })
  // A contract that forwards its coins to the address in the call data.
  const data = '0x600f80600b6000396000f36000600060006000346000355af100'
  const deployed = await sender.sendTransaction({ data })
  await chains.settled('BSC', deployed)
  // The address of the new contract is in the receipt, which exists only once the deployment is
  // mined.
  const { contractAddress: to } = await sender.getTransactionReceipt({ hash: deployed })
  const { address: recipient } = person()
  // Call data is read in words of 32 bytes, so the 20-byte address is padded on the left. The
  // value is 0.1 BNB.
  const hash = await sender.sendTransaction({ to, data: pad(recipient), value: 10n ** 17n })
  await chains.settled('BSC', hash)
  expect(await chains.amount(recipient, 'BSC', 'BNB')).toBe('0.1')
  // The payment comes from the contract, not from the account that signed. `getAddress` gives the
  // checksummed spelling, since the addresses are compared as strings.
  expect(await chains.history(walletOf(recipient))).toMatchObject([
    { hash, symbol: 'BNB', amount: '0.1', from: getAddress(to as Hex), to: recipient },
  ])
  // The deployment and the call. Funding adds no entry, and the forwarded coins don't add a third
  // one for the sender.
  expect(await chains.history(walletOf(sender.account.address))).toHaveLength(2)
})

test.concurrent('a token call to an address without a token counts as a coin transfer', async () => {
  const sender = client()
  await chains.fund({ chain: 'BSC', address: sender.account.address, amount: '1' })
  const to = person().address
  const args = [to, 7n] as const
  const data = encodeFunctionData({ abi: erc20Abi, functionName: 'transfer', args })
  // The data promises 7 token units, but no contract exists at `to`. What really moves is the 3
  // units of coin in `value`.
  const hash = await sender.sendTransaction({ to, data, value: 3n })
  const seen = [{ hash, symbol: 'BNB', amount: '0.000000000000000003', to }]
  // Checked while the transaction is fresh and again once it is settled: the entry must not change
  // its symbol or amount in between.
  expect(await chains.history(walletOf(sender.account.address))).toMatchObject(seen)
  await chains.settled('BSC', hash)
  expect(await chains.history(walletOf(sender.account.address))).toMatchObject(seen)
})

test.concurrent('a token with impossible decimals is ignored', async () => {
  const sender = client()
  await chains.fund({ chain: 'BSC', address: sender.account.address, amount: '1' })
  // A contract that returns a symbol and 10^15 decimals. Any other call emits a transfer of one
  // unit to the given address.
  const data =
    '0x607380600b6000396000f360003560e01c8063313ce56714604d576395d89b4114605e57600160005260043533' +
    '7fddf252ad1be2c89b69c2b068fc378daa952ba7f163c4a11628f55a4df523b3ef60206000a360206000f3' +
    '5b66038d7ea4c6800060005260206000f35b60206000526001602052604160405360606000f3'
  const deployed = await sender.sendTransaction({ data: data as Hex })
  await chains.settled('BSC', deployed)
  const { contractAddress } = await sender.getTransactionReceipt({ hash: deployed })
  const address = contractAddress as Hex
  // Proves that the contract answers calls, so the empty results below are not due to a failed
  // deployment.
  expect(await sender.readContract({ address, abi: erc20Abi, functionName: 'symbol' })).toBe('A')
  const recipient = person().address
  const args = [recipient, 1n] as const
  const hash = await sender.writeContract({
    address,
    abi: erc20Abi,
    functionName: 'transfer',
    args,
  })
  // The transaction itself succeeds. Only the token is left out of holdings and history.
  expect(await chains.settled('BSC', hash)).toMatchObject({ status: 'confirmed' })
  expect(await chains.holdings(walletOf(recipient))).toEqual([])
  expect(await chains.history(walletOf(recipient))).toEqual([])
})

test.concurrent('a spam token neither hides real payments nor fills the ledger', async () => {
  const [spammer, payer] = [client(), client()]
  await chains.fund({ chain: 'BSC', address: spammer.account.address, amount: '1' })
  await chains.fund({ chain: 'BSC', address: payer.account.address, amount: '1' })
  // A contract that returns 5 for every balance, in 30,000 bytes. Any other call emits as many
  // transfers as its first four bytes say, each between two new addresses.
  const code =
    '0x6100a380600a5f395ff35f3560e01c8063313ce56714605e57806395d89b4114606757806370a0823114609957' +
    '5b8015605c57808001806001017fddf252ad1be2c89b69c2b068fc378daa952ba7f163c4a11628f55a4df523b3ef' +
    '60205fa3600190036023565b005b60125f5260205ff35b60205f5260016020527f41000000000000000000000000' +
    '0000000000000000000000000000000000000060405260605ff35b60055f526175305ff3'
  const deployed = await spammer.sendTransaction({ data: code as Hex })
  await chains.settled('BSC', deployed)
  const { contractAddress: to } = await spammer.getTransactionReceipt({ hash: deployed })
  // The four bytes of call data request 14,000 transfers, which involve 28,000 addresses.
  const flood = await spammer.sendTransaction({ to, data: numberToHex(14_000, { size: 4 }) })
  const recipient = person().address
  // Sent without waiting for the flood, so the service has to cope with both at about the same
  // time.
  const paid = await payer.sendTransaction({ to: recipient, value: 10n ** 17n })
  expect(await chains.settled('BSC', paid)).toMatchObject({ status: 'confirmed' })
  expect(await chains.settled('BSC', flood)).toMatchObject({ status: 'confirmed' })
  expect(await chains.amount(recipient, 'BSC', 'BNB')).toBe('0.1')
  // Address number 28,000 (2 * 14,000) takes part in the flood. Its amount is the 5 units that the
  // contract reports as a balance, shown with 18 decimals.
  const first = pad(numberToHex(28_000), { size: 20 })
  expect(await chains.amount(first, 'BSC', 'A')).toBe('0.000000000000000005')
})

test.concurrent('an endless call is limited to the gas of one block', async () => {
  // `limitGas` in the service lowers the requested 2^60 to 30,000,000 before the node sees it, so
  // the call runs out of gas instead of blocking the node.
  const endless = { account: person().address, data: '0x5b600056', gas: 2n ** 60n } as const
  await expect(client().call(endless)).rejects.toThrow(/gas/i)
})

// These methods are missing from the service's list of public methods, so they are refused before
// a node is even asked.
test.each(['anvil_setBalance', 'evm_mine', 'eth_sendTransaction', 'eth_accounts', 'personal_sign'])(
  'apps and sites cannot call %s',
  async (method) => {
    const response = await fetch(`${chains.url}/chain/evm/ETH`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify([{ id: 7, jsonrpc: '2.0', method, params: [] }]),
    })
    // A batch gets an array back, with the id of the request. -32601 is JSON-RPC's code for an
    // unknown method.
    expect(await response.json()).toMatchObject([{ id: 7, error: { code: -32601 } }])
  },
)

test.each([false, true])(
  'a block that could not be saved is saved later (restart: %s)',
  async (restarts) => {
    const payer = client(person(), 'POLYGON', polygon)
    await chains.fund({ chain: 'POLYGON', address: payer.account.address, amount: '2' })
    // This request gets the node running before the trigger below blocks writes to the journal.
    await payer.getBalance(payer.account)
    // Makes every insert into the journal fail, like a full disk. The parameter in the name keeps
    // the triggers of the two runs apart.
    chains.db.exec(`create trigger full_${restarts} before insert on evm_journal
      begin select raise(abort, 'no space'); end`)
    const to = person().address
    const hash = await payer.sendTransaction({ to, value: 10n ** 18n })
    // The node has mined the block even though it could not be saved.
    await expect.poll(() => payer.getBalance({ address: to }), { timeout: 9000 }).toBe(10n ** 18n)
    await wait(500)
    // A block that is not saved must not count: the payment would otherwise look final and could
    // be lost in a restart.
    expect(await chains.status('POLYGON', hash)).toEqual({ status: 'pending', confirmations: 0 })
    chains.db.exec(`drop trigger full_${restarts}`)
    // Without a restart, the running service has to save the block by itself. With one, the new
    // instance has to complete the payment.
    if (restarts) chains = await chains.restart()
    expect(await chains.settled('POLYGON', hash)).toMatchObject({ status: 'confirmed' })
    expect(await chains.amount(to, 'POLYGON', 'MATIC')).toBe('1')
  },
)

test('a transaction sent before a fee credit cannot transfer it', async () => {
  const payer = client()
  const { address } = payer.account
  const to = person().address
  await chains.fund({ chain: 'BSC', address, amount: '0.01' })
  const cheap = { to, gas: 21_000n, maxFeePerGas: await payer.getGasPrice() }
  // The highest fees of both transactions. The first payment leaves just this and what it saves on
  // its own fee, far less than the second one sends.
  const fees = 2n * cheap.gas * cheap.maxFeePerGas
  await payer.sendTransaction({ ...cheap, nonce: 0, value: parseEther('0.01') - fees })
  const last = await payer.sendTransaction({ ...cheap, nonce: 1, value: parseEther('0.0015') })
  // With the credit of 0.002, the node's balance would cover the 0.0015 already on its way, so
  // that payment has to be stopped.
  await chains.lendFee({ name: 'late', chain: 'BSC', address, amount: '0.002' })
  expect((await chains.settled('BSC', last)).status).toBe('failed')
  // If both payments had arrived, the total would be 0.0115 minus the reserved fees, which is more
  // than 0.01.
  expect(Number(await chains.amount(to, 'BSC', 'BNB'))).toBeLessThan(0.01)
})

test('a payment with a fee credit can be replaced by one with a higher fee', async () => {
  const payer = client()
  const { address } = payer.account
  await chains.fund({ chain: 'BSC', address, amount: '0.01' })
  await chains.lendFee({ name: 'hurried', chain: 'BSC', address, amount: '0.002' })
  // Both versions share nonce 0, so only one can be mined. Counted together they would need 0.016,
  // more than the 0.012 available, so the replaced one must not be added to the new one.
  const payment = { to: person().address, value: parseEther('0.008'), gas: 21_000n, nonce: 0 }
  const price = await payer.getGasPrice()
  // The step from 2 to 3 raises both fields by half: a price of 100 gives 200 and 50, then 300 and
  // 75. Nodes refuse a replacement that doesn't raise the fees enough.
  const fees = (times: bigint) => ({
    maxFeePerGas: price * times,
    maxPriorityFeePerGas: (price * times) / 4n,
  })
  await payer.sendTransaction({ ...payment, ...fees(2n) })
  const instead = await payer.sendTransaction({ ...payment, ...fees(3n) })
  expect((await chains.settled('BSC', instead)).status).toBe('confirmed')
})

test('a fee credit pays for transactions, cannot be transferred and expires', async () => {
  const payer = client()
  const { address } = payer.account
  const to = person().address
  const [BNB, lent] = [parseEther('0.01'), parseEther('0.002')]
  await chains.fund({ chain: 'BSC', address, amount: '0.01' })
  await chains.fund({ chain: 'BSC', address, token: 'USDT', amount: '3' })
  await chains.lendFee({ name: 'first', chain: 'BSC', address, amount: '0.002' })
  // The node counts the credit, 0.01 + 0.002, while the ledger shows only the payer's own money.
  expect(await payer.getBalance({ address })).toBe(BNB + lent)
  expect(await chains.amount(address, 'BSC', 'BNB')).toBe('0.01')

  // The node's balance would cover this, but one unit of it would come from the credit. Exactly
  // 0.01 is allowed, with the fee taken from the credit.
  await expect(payer.sendTransaction({ to, value: BNB + 1n })).rejects.toThrow(/funds/)
  const everything = await payer.sendTransaction({ to, value: BNB })
  // The first payment is still pending, so the node's balance includes it.
  await expect(payer.sendTransaction({ to, value: 1n })).rejects.toThrow(/funds/)
  // An authorization would let contract code act for the payer's account (EIP-7702). The fixed gas
  // avoids an estimate before sending.
  const authorization = await payer.signAuthorization({ contractAddress: USDT })
  const handing = { to, authorizationList: [authorization], gas: 100_000n }
  await expect(payer.sendTransaction(handing)).rejects.toThrow(/not supported/)
  await chains.settled('BSC', everything)
  // No coins of the payer's own are left, so the credit alone pays this fee. The crash below comes
  // while the transfer may still be pending.
  const token = await payer.writeContract({
    address: USDT,
    abi: erc20Abi,
    functionName: 'transfer',
    args: [to, parseEther('3')],
  })
  chains = await chains.crash()
  expect((await chains.settled('BSC', token)).status).toBe('confirmed')
  expect(await chains.amount(address, 'BSC', 'BNB')).toBe('0')
  expect(await chains.amount(to, 'BSC', 'BNB')).toBe('0.01')
  // Null as long as the credit has not ended, even though it has already paid fees.
  expect(chains.paidFee('BSC', 'first')).toBeNull()

  await chains.lendFee({ name: 'second', chain: 'BSC', address, amount: '0.002' })
  // An expired credit stays until its payer has no pending transactions.
  const nonce = await client(payer.account).getTransactionCount({ address })
  // Skipping one nonce leaves a gap, so this transaction can't be mined and keeps the payer's
  // credits in use.
  await client(payer.account).sendTransaction({ to, value: 0n, nonce: nonce + 1, gas: 21_000n })
  // Moves the end of all credits into the past, and the restart then finds them expired.
  chains.db.exec('update fee_credits set until = 1')
  chains = await chains.restart()
  const balance = () => client(payer.account).getBalance({ address })
  expect(await balance()).toBeGreaterThan(0n)
  expect(chains.paidFee('BSC', 'second')).toBeNull()
  // Fills the gap, so both transactions can be mined. After that nothing is pending and the rest
  // of the credits is taken from the node's balance.
  await client(payer.account).sendTransaction({ to, value: 0n, nonce, gas: 21_000n })
  await expect.poll(balance, { timeout: 20_000 }).toBe(0n)
  expect(Number(chains.paidFee('BSC', 'first'))).toBeGreaterThan(0.00005)
  // The first credit was enough for all the fees, so the second one paid nothing.
  expect(chains.paidFee('BSC', 'second')).toBe('0')
})

test.each(['restart', 'crash'] as const)(
  'balances, nonces and pending transactions survive a %s',
  async (end) => {
    const account = person()
    const recipient = person().address
    await chains.fund({ chain: 'ETH', address: account.address, amount: '2' })
    await chains.fund({ chain: 'ETH', address: account.address, token: 'USDC', amount: '3.5' })
    const first = await client(account, 'ETH', mainnet).sendTransaction({
      to: recipient,
      value: 1n,
    })
    await chains.settled('ETH', first)
    // Left unsettled on purpose, so that the service ends with one mined and one pending
    // transaction.
    const second = await client(account, 'ETH', mainnet).sendTransaction({
      to: recipient,
      value: 2n,
    })
    chains = await chains[end]()
    expect(await chains.amount(account.address, 'ETH', 'USDC')).toBe('3.5')
    expect(await chains.settled('ETH', second)).toMatchObject({ status: 'confirmed' })

    const node = client(account, 'ETH', mainnet)
    // Both nonces count, the one mined before the end and the one completed after it.
    expect(await node.getTransactionCount(account)).toBe(2)
    // 1 + 2 units: neither payment was lost or carried out twice.
    expect(await node.getBalance({ address: recipient })).toBe(3n)
    expect((await node.getTransactionReceipt({ hash: first })).status).toBe('success')
    // USDC has six decimals, so 3.5 is 3,500,000 units. The contract in the node must agree with
    // the ledger's amount above.
    expect(
      await node.readContract({
        address: '0xA0b86991c6218b36c1d19D4a2e9Eb0cE3606eB48',
        abi: erc20Abi,
        functionName: 'balanceOf',
        args: [account.address],
      }),
    ).toBe(3_500_000n)
  },
)
