/*
 * Pays on Solana, Bitcoin, Tron and Sui test chains through the wallet's commands and compares
 * what arrives with the expected amounts. The tests share one environment, and they fund the
 * wallet's addresses before they pay. Tests of the first group run at the same time, so an altered
 * `fetch` must let requests to other nodes through. The second group runs one test after another
 * and changes node responses; each change has to be undone when the payment ends, or the next test
 * would see it.
 */
import { bcs } from '@mysten/sui/bcs'
import { Transaction, TransactionDataBuilder } from '@mysten/sui/transactions'
import { fromBase64 } from '@mysten/sui/utils'
import { verifyPersonalMessageSignature, verifyTransactionSignature } from '@mysten/sui/verify'
import { base58 } from '@scure/base'
import { address } from '@solana/kit'
import { findAssociatedTokenPda, TOKEN_PROGRAM_ADDRESS } from '@solana-program/token'
import { formatUnits, parseUnits } from 'viem'
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { USDC_SOLANA, USDC_SUI, USDT_TRON } from '../../src/chains/stablecoins'
import { rpc } from '../chains/node'
import { termsOf } from '../chains/terms'
import { startRun } from '../host'
import { friend, keys, own, signer, testWallet, wallet } from './testWallet'

let env: Awaited<ReturnType<typeof testWallet>>
beforeAll(async () => {
  env = await testWallet()
})
afterAll(() => env.chains.end())

// Run all chains at once, because each takes seconds to confirm a payment.
describe.concurrent('payments arrive', () => {
  // Concurrent tests take `expect` from their own context, so that assertions are assigned to the
  // right test.
  test('Solana: coins and tokens, also to an address without a token account', async ({
    expect,
  }) => {
    const balance = (address: string, symbol: string) => env.chains.amount(address, 'SOL', symbol)
    await env.chains.fund({ chain: 'SOL', address: own.SOL, amount: '1' })
    await env.chains.fund({ chain: 'SOL', address: own.SOL, token: 'USDC', amount: '3' })
    const tokenAddress = USDC_SOLANA
    // USDC has 6 decimals. The seventh digit is cut off, not rounded: 2.5000019 arrives as
    // 2.500001.
    await env.payAndSettle('SOL', 'USDC', friend.SOL, '2.5000019', { tokenAddress })
    expect(await balance(friend.SOL, 'USDC')).toBe('2.500001')
    // 3 - 2.500001 leaves 0.499999 USDC, less than the 0.6 asked for.
    const tooMuch = env.pay('SOL', 'USDC', friend.SOL, '0.6', { tokenAddress })
    await expect(tooMuch).rejects.toMatchObject({ code: 'TOO_LITTLE' })
    await env.payAndSettle('SOL', 'SOL', friend.SOL, '0.123456789')
    expect(await balance(friend.SOL, 'SOL')).toBe('0.123456789')

    // The address of a token account follows from owner, mint and token program, so this finds the
    // one that the USDC payment above created.
    const [account] = await findAssociatedTokenPda({
      owner: address(friend.SOL),
      mint: address(USDC_SOLANA),
      tokenProgram: TOKEN_PROGRAM_ADDRESS,
    })
    await expect(
      env.pay('SOL', 'SOL', account, '0.1'),
      'the coins would be stuck there',
    ).rejects.toThrow('代币账户')

    // A valid address of 32 equal bytes that holds nothing yet. Solana requires a minimum balance
    // for a new account, and 0.0008 SOL is below it.
    const newAddress = base58.encode(new Uint8Array(32).fill(7))
    await expect(env.pay('SOL', 'SOL', newAddress, '0.0008')).rejects.toThrow(
      '至少要转 0.00089 SOL',
    )

    // The displayed fee is offered as the priority fee, and the whole balance can be sent.
    const fee = 0.000165
    // Counted in whole lamports, 9 decimals, because floating-point numbers could hide a small
    // difference in the fee.
    const before = parseUnits(await balance(own.SOL, 'SOL'), 9)
    await env.payAndSettle('SOL', 'SOL', friend.SOL, '0.1', { fee })
    const after = parseUnits(await balance(own.SOL, 'SOL'), 9)
    // 0.1 SOL is 100,000,000 lamports, and the fee of 0.000165 SOL adds 165,000.
    expect(before - after).toBe(100_165_000n)
    // Sends what remains after the fee. If the real fee were higher, the payment would fail; if it
    // were lower, something would be left.
    await env.payAndSettle('SOL', 'SOL', friend.SOL, formatUnits(after - 165_000n, 9), { fee })
    expect(await balance(own.SOL, 'SOL')).toBe('0')
  })

  test.each(['p2wpkh', 'p2tr', 'p2sh', 'p2pkh'])('bitcoin from %s', async (subtype) => {
    const address = keys.find((key) => key.subtype === subtype)?.address ?? ''
    const chain = subtype === 'p2tr' ? 'BTC_TR' : 'BTC'
    // Neither coin covers 0.0025 BTC, so the payment has to combine and sign both inputs.
    await env.chains.fund({ chain, address, amount: '0.001' })
    await env.chains.fund({ chain, address, amount: '0.002' })
    await env.payAndSettle(chain, 'BTC', friend.BTC, '0.0025', { fromAddress: address })
    const change = Number(await env.chains.amount(address, chain, 'BTC'))
    // 0.003 - 0.0025 leaves 0.0005 BTC before the fee, so this accepts a fee of up to 0.00005 BTC.
    if (change < 0.00045 || change > 0.0005) throw new Error(`${change} BTC came back`)
  })

  test('Tron: TRX and tokens', async ({ expect }) => {
    await env.chains.fund({ chain: 'TRX', address: own.TRX, amount: '100' })
    await env.chains.fund({ chain: 'TRX', address: own.TRX, token: 'USDT', amount: '3' })
    // TRX has 6 decimals, so the last digit of 1.2345678 is cut off.
    await env.payAndSettle('TRX', 'TRX', friend.TRX, '1.2345678')
    expect(await env.chains.amount(friend.TRX, 'TRX', 'TRX')).toBe('1.234567')
    await env.payAndSettle('TRX', 'USDT', friend.TRX, '2.5', { tokenAddress: USDT_TRON })
    expect(await env.chains.amount(friend.TRX, 'TRX', 'USDT')).toBe('2.5')
  })

  test('Sui: coins, tokens, NFTs and requests of sites', async ({ expect }) => {
    const balance = (symbol: string) => env.chains.amount(friend.SUI, 'SUI', symbol)
    // Two coins of 1 and 2 for each currency: the payments of more than 2 below must merge them.
    for (const amount of ['1', '2']) {
      await env.chains.fund({ chain: 'SUI', address: own.SUI, amount })
      await env.chains.fund({ chain: 'SUI', address: own.SUI, token: 'USDC', amount })
    }
    // The spy still calls the real function. It captures the transaction bytes whose digest is
    // computed, because the payment itself returns just the hash.
    const getDigest = vi.spyOn(TransactionDataBuilder, 'getDigestFromBytes')
    await env.payAndSettle('SUI', 'SUI', friend.SUI, '2.2345678901')
    const { expiration } = Transaction.from(getDigest.mock.lastCall?.[0] ?? '').getData()
    getDigest.mockRestore()
    const { epoch } = await env.askSui('getCurrentSystemState', {})
    // The transaction may run until the end of the next epoch. After that it can't arrive any
    // more, so paying again can't pay twice.
    const next = { Epoch: epoch.epochId + 1 }
    expect(expiration, 'a lost payment can be repeated').toMatchObject(next)
    expect(await balance('SUI')).toBe('2.23456789')
    await env.payAndSettle('SUI', 'USDC', friend.SUI, '2.5', { tokenAddress: USDC_SUI })
    expect(await balance('USDC')).toBe('2.5')

    // A site's transaction lacks sender, gas and object versions.
    const plan = new Transaction()
    // Takes 0.5 SUI from the gas coin, as 1 SUI has 9 decimals.
    plan.transferObjects([plan.splitCoins(plan.gas, [500_000_000])], friend.SUI)
    const transaction = btoa(await plan.toJSON())
    const shown = await env.commands.suiSimulate({ transaction, address: own.SUI })
    const [change] = shown.simulation.changes
    // The gas is paid from SUI too, so the wallet loses more than the 0.5 SUI it sends.
    expect(Number(change?.units)).toBeLessThan(-500_000_000)
    expect(shown.simulation.recipients).toEqual([friend.SUI])
    const terms = termsOf(shown.simulation)
    // The terms come from the simulation of this same transaction, so the check before the
    // signature should pass.
    const request = { ...wallet, transaction, complete: shown.transaction, terms }
    // Without `send`, the transaction is signed but not sent. The coins it uses stay unchanged, so
    // the same request can still be sent below.
    const signed = await env.commands.suiSignTransaction(request, startRun('send'))
    if (!('transactionBlockBytes' in signed)) throw new Error('not signed')
    const bytes = fromBase64(signed.transactionBlockBytes)
    const key = await verifyTransactionSignature(bytes, signed.signature)
    expect(key.toSuiAddress()).toBe(own.SUI)
    const sent = await env.commands.suiSignTransaction({ ...request, send: true }, startRun('send'))
    if (!('digest' in sent)) throw new Error('not sent')
    // Rejects if the signature belongs to another address.
    await verifyTransactionSignature(fromBase64(sent.bytes), sent.signature, { address: own.SUI })
    // The effects arrive as Base64 of BCS bytes. Their digest must name the transaction that was
    // sent.
    const effects = bcs.TransactionEffects.parse(fromBase64(sent.effects))
    expect(effects.V1?.transactionDigest).toBe(sent.digest)
    await env.chains.settled('SUI', sent.digest)
    // 2.23456789 + 0.5: the transaction that was merely signed has moved nothing.
    expect(await balance('SUI')).toBe('2.73456789')

    // The ID of a USDC coin left over from the payment above, to be passed off as an NFT.
    const [coin = ''] = (await env.suiCoins(own.SUI, USDC_SUI)).map(({ address }) => address)
    const sendNft = (objectId: string) => {
      const args = { ...wallet, toAddress: friend.SUI, objectId, fee: 1 }
      return env.commands.sendSuiNft(args, startRun('send'))
    }
    await expect(sendNft(coin), 'coins in the NFT list').rejects.toThrow('前后不一致')
    // Now the node reports the coin under an NFT type. The error expected here is a type mismatch,
    // as the object still is a coin on the chain.
    const restore = alterSuiNode((_name, _asked, data) => asNft(data))
    const onSending = sendNft(coin).finally(restore)
    await expect(onSending, 'coins that the node calls an NFT, too').rejects.toThrow('TypeMismatch')
    // The NFT is written straight into the database of the test chain, owned by the wallet.
    const tokenId = `0x${'9'.repeat(64)}`
    env.chains.db
      .prepare("insert into sui_coins values (?, 1, ?, '0x9::art::Picture', '')")
      .run(tokenId, own.SUI)
    const { digest } = await sendNft(tokenId)
    await env.chains.settled('SUI', digest)
    const objectKeys = [{ address: tokenId }]
    const [nft] = (await env.askSui('multiGetObjects', { objectKeys })).multiGetObjects
    expect(nft.owner.address.address).toBe(friend.SUI)

    const message = btoa('Sign in')
    const text = await env.commands.suiSignMessage({ ...wallet, message }, startRun('send'))
    const signer = await verifyPersonalMessageSignature(fromBase64(text.bytes), text.signature)
    expect(signer.toSuiAddress()).toBe(own.SUI)
  })
})

/** Responds instead of the node if `answerTo` returns something. */
function mockNode(answerTo: (method: string, params: unknown[]) => unknown) {
  // Kept before the spy is installed, as the replacement would otherwise call itself.
  const realFetch = globalThis.fetch
  const spy = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const text = String(init?.body)
    // A body that isn't a JSON object leaves `method` undefined.
    const { method, params } = text.startsWith('{') ? JSON.parse(text) : {}
    const result = answerTo(method, params)
    // A falsy answer means that the real node is asked, so a mocked result can't be null, 0 or
    // false.
    return result ? Response.json({ result }) : realFetch(url, init)
  })
  return () => spy.mockRestore()
}

/** Changes the response of the Sui node to a query. */
function alterSuiNode(alter: (name: string, variables: { type?: string }, data: object) => object) {
  const realFetch = globalThis.fetch
  const spy = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const response = await realFetch(url, init)
    if (url !== env.nodes.sui) return response
    const { query, variables = {} } = JSON.parse(String(init?.body))
    // Reading the body uses it up, so a new response is built below even if nothing is altered.
    const { data, errors } = await response.json()
    // The second word of the query is its name, as in `query getCoins`. Queries without a name
    // don't work here.
    const name = query.match(/\w+ (\w+)/)[1]
    return Response.json({ data: data && alter(name, variables, data), errors })
  })
  return () => spy.mockRestore()
}

/** Makes a coin look like an NFT. */
const asNft = <Data extends object>(data: Data): Data =>
  JSON.parse(JSON.stringify(data).replace(/0x2::coin::Coin<[^"]+/g, '0x9::art::Picture'))

describe("a dishonest node can't redirect a payment", () => {
  test('if it calls a program a token account', async () => {
    await env.chains.fund({ chain: 'SOL', address: own.SOL, amount: '1' })
    await env.chains.fund({ chain: 'SOL', address: own.SOL, token: 'USDC', amount: '1' })
    const method = 'getTokenAccountsByOwner'
    // Asks the real node first, so that the altered response differs from a genuine one in nothing
    // but the program address.
    const accounts = await rpc(env.nodes.solana, method, [
      own.SOL,
      { mint: USDC_SOLANA },
      { encoding: 'jsonParsed' },
    ])
    const alteredAccounts = JSON.parse(JSON.stringify(accounts).replace(/Tokenkeg\w+/g, friend.SOL))
    const restore = mockNode((requested) => requested === method && alteredAccounts)
    // The error alone wouldn't show when it came; the spy proves that nothing was signed before.
    const sign = vi.spyOn(signer, 'eddsa')
    const pay = env.pay('SOL', 'USDC', friend.SOL, '1', { tokenAddress: USDC_SOLANA })
    await expect(pay.finally(restore)).rejects.toThrow('答复有误')
    expect(sign).not.toHaveBeenCalled()
    sign.mockRestore()
  })

  test('if it reports a much later epoch', async () => {
    await env.chains.fund({ chain: 'SUI', address: own.SUI, amount: '1' })
    // Changes the epoch number and keeps the other fields of the response.
    const restore = alterSuiNode((name, _asked, data) =>
      name === 'getCurrentSystemState'
        ? { epoch: { ...Object(data).epoch, epochId: 99_999 } }
        : data,
    )
    const pay = env.pay('SUI', 'SUI', friend.SUI, '0.1')
    await expect(pay.finally(restore)).rejects.toThrow('手机的日期不对')
  })

  test.each(['a token', 'an object'])('if it replaces %s with a SUI coin', async (kind) => {
    for (const amount of ['3', '4']) {
      await env.chains.fund({ chain: 'SUI', address: own.SUI, amount })
    }
    await env.chains.fund({ chain: 'SUI', address: own.SUI, token: 'USDC', amount: '1' })
    // The first SUI coin is the one to be slipped in. The others are still reported truthfully, so
    // that the payment can pay its gas.
    const [suiCoin, ...otherCoins] = await env.suiCoins(own.SUI)
    const [{ address: objectId } = { address: '' }] = await env.suiCoins(own.SUI, USDC_SUI)
    const restore = alterSuiNode((name, { type }, data) => {
      // A query for USDC coins gets the SUI coin, and a query for another type gets the remaining
      // SUI coins.
      const nodes = type?.includes(USDC_SUI) ? [suiCoin] : otherCoins
      if (name === 'getCoins') return { address: { objects: { nodes, pageInfo: {} } } }
      // Returns the SUI coin's data under the ID that was asked for, with its type changed to an
      // NFT.
      return name === 'multiGetObjects'
        ? asNft({ multiGetObjects: [{ ...suiCoin, address: objectId }] })
        : data
    })
    const pay =
      kind === 'a token'
        ? env.pay('SUI', 'USDC', friend.SUI, '1', { tokenAddress: USDC_SUI })
        : env.commands.sendSuiNft(
            { ...wallet, toAddress: friend.SUI, objectId, fee: 1 },
            startRun('sendSuiNft'),
          )
    // The chain may fail on the type or on an object reference that doesn't exist.
    await expect(pay.finally(restore)).rejects.toThrow(/TypeMismatch|not available/)
    // Compares the whole entry, so the coin must be just as it was before the attempt.
    expect(await env.suiCoins(own.SUI)).toContainEqual(suiCoin)
  })
})
