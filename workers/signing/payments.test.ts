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

let on: Awaited<ReturnType<typeof testWallet>>
beforeAll(async () => {
  on = await testWallet()
})
afterAll(() => on.chains.end())

// Run all chains at once, because each takes seconds to confirm.
describe.concurrent('payments arrive', () => {
  test('Solana: coins and tokens, also where no token account was', async ({ expect }) => {
    const held = (address: string, symbol: string) => on.chains.amount(address, 'SOL', symbol)
    await on.chains.fund({ chain: 'SOL', address: own.SOL, amount: '1' })
    await on.chains.fund({ chain: 'SOL', address: own.SOL, token: 'USDC', amount: '3' })
    const tokenAddress = USDC_SOLANA
    await on.payAndSettle('SOL', 'USDC', friend.SOL, '2.5000019', { tokenAddress })
    expect(await held(friend.SOL, 'USDC')).toBe('2.500001')
    const tooMuch = on.pay('SOL', 'USDC', friend.SOL, '0.6', { tokenAddress })
    await expect(tooMuch).rejects.toMatchObject({ code: 'TOO_LITTLE' })
    await on.payAndSettle('SOL', 'SOL', friend.SOL, '0.123456789')
    expect(await held(friend.SOL, 'SOL')).toBe('0.123456789')

    const [account] = await findAssociatedTokenPda({
      owner: address(friend.SOL),
      mint: address(USDC_SOLANA),
      tokenProgram: TOKEN_PROGRAM_ADDRESS,
    })
    await expect(on.pay('SOL', 'SOL', account, '0.1'), 'stuck there').rejects.toThrow('代币账户')

    const newcomer = base58.encode(new Uint8Array(32).fill(7))
    await expect(on.pay('SOL', 'SOL', newcomer, '0.0008')).rejects.toThrow('至少要转 0.00089 SOL')

    // The displayed fee is offered as the priority fee, and sending everything leaves nothing
    // behind.
    const fee = 0.000165
    const paid = parseUnits(await held(own.SOL, 'SOL'), 9)
    await on.payAndSettle('SOL', 'SOL', friend.SOL, '0.1', { fee })
    const rest = parseUnits(await held(own.SOL, 'SOL'), 9)
    expect(paid - rest).toBe(100_165_000n)
    await on.payAndSettle('SOL', 'SOL', friend.SOL, formatUnits(rest - 165_000n, 9), { fee })
    expect(await held(own.SOL, 'SOL')).toBe('0')
  })

  test.each(['p2wpkh', 'p2tr', 'p2sh', 'p2pkh'])('bitcoin from %s', async (subtype) => {
    const address = keys.find((key) => key.subtype === subtype)?.address ?? ''
    const chain = subtype === 'p2tr' ? 'BTC_TR' : 'BTC'
    await on.chains.fund({ chain, address, amount: '0.001' })
    await on.chains.fund({ chain, address, amount: '0.002' })
    await on.payAndSettle(chain, 'BTC', friend.BTC, '0.0025', { fromAddress: address })
    const rest = Number(await on.chains.amount(address, chain, 'BTC'))
    if (rest < 0.00045 || rest > 0.0005) throw new Error(`${rest} BTC came back`)
  })

  test('Tron: TRX and tokens', async ({ expect }) => {
    await on.chains.fund({ chain: 'TRX', address: own.TRX, amount: '100' })
    await on.chains.fund({ chain: 'TRX', address: own.TRX, token: 'USDT', amount: '3' })
    await on.payAndSettle('TRX', 'TRX', friend.TRX, '1.2345678')
    expect(await on.chains.amount(friend.TRX, 'TRX', 'TRX')).toBe('1.234567')
    await on.payAndSettle('TRX', 'USDT', friend.TRX, '2.5', { tokenAddress: USDT_TRON })
    expect(await on.chains.amount(friend.TRX, 'TRX', 'USDT')).toBe('2.5')
  })

  test('Sui: coins, tokens, objects and what pages ask for', async ({ expect }) => {
    const held = (symbol: string) => on.chains.amount(friend.SUI, 'SUI', symbol)
    for (const amount of ['1', '2']) {
      await on.chains.fund({ chain: 'SUI', address: own.SUI, amount })
      await on.chains.fund({ chain: 'SUI', address: own.SUI, token: 'USDC', amount })
    }
    const hashed = vi.spyOn(TransactionDataBuilder, 'getDigestFromBytes')
    await on.payAndSettle('SUI', 'SUI', friend.SUI, '2.2345678901')
    const { expiration } = Transaction.from(hashed.mock.lastCall?.[0] ?? '').getData()
    hashed.mockRestore()
    const { epoch } = await on.askSui('getCurrentSystemState', {})
    const next = { Epoch: epoch.epochId + 1 }
    expect(expiration, 'one that was lost can be made anew').toMatchObject(next)
    expect(await held('SUI')).toBe('2.23456789')
    await on.payAndSettle('SUI', 'USDC', friend.SUI, '2.5', { tokenAddress: USDC_SUI })
    expect(await held('USDC')).toBe('2.5')

    // A site's transaction lacks sender, gas and object versions.
    const plan = new Transaction()
    plan.transferObjects([plan.splitCoins(plan.gas, [500_000_000])], friend.SUI)
    const transaction = btoa(await plan.toJSON())
    const shown = await on.commands.suiSimulate({ transaction, address: own.SUI })
    const [change] = shown.simulation.changes
    expect(Number(change?.units)).toBeLessThan(-500_000_000)
    expect(shown.simulation.recipients).toEqual([friend.SUI])
    const terms = termsOf(shown.simulation)
    const page = { ...wallet, transaction, complete: shown.transaction, terms }
    const signed = await on.commands.suiSignTransaction(page, startRun('send'))
    if (!('transactionBlockBytes' in signed)) throw new Error('not signed')
    const bytes = fromBase64(signed.transactionBlockBytes)
    const key = await verifyTransactionSignature(bytes, signed.signature)
    expect(key.toSuiAddress()).toBe(own.SUI)
    const sent = await on.commands.suiSignTransaction({ ...page, send: true }, startRun('send'))
    if (!('digest' in sent)) throw new Error('not sent')
    await verifyTransactionSignature(fromBase64(sent.bytes), sent.signature, { address: own.SUI })
    const effects = bcs.TransactionEffects.parse(fromBase64(sent.effects))
    expect(effects.V1?.transactionDigest).toBe(sent.digest)
    await on.chains.settled('SUI', sent.digest)
    expect(await held('SUI')).toBe('2.73456789')

    const [coin = ''] = (await on.suiCoins(own.SUI, USDC_SUI)).map(({ address }) => address)
    const give = (objectId: string) => {
      const gift = { ...wallet, toAddress: friend.SUI, objectId, fee: 1 }
      return on.commands.sendSuiNft(gift, startRun('send'))
    }
    await expect(give(coin), 'coins that a list calls a collectible').rejects.toThrow('前后不一致')
    const end = suiNodeSays((_name, _asked, data) => asPiece(data))
    const given = give(coin).finally(end)
    await expect(given, 'coins that the node calls one, too').rejects.toThrow('TypeMismatch')
    const tokenId = `0x${'9'.repeat(64)}`
    on.chains.db
      .prepare("insert into sui_coins values (?, 1, ?, '0x9::art::Picture', '')")
      .run(tokenId, own.SUI)
    const { digest } = await give(tokenId)
    await on.chains.settled('SUI', digest)
    const objectKeys = [{ address: tokenId }]
    const [picture] = (await on.askSui('multiGetObjects', { objectKeys })).multiGetObjects
    expect(picture.owner.address.address).toBe(friend.SUI)

    const message = btoa('Sign in')
    const text = await on.commands.suiSignMessage({ ...wallet, message }, startRun('send'))
    const signer = await verifyPersonalMessageSignature(fromBase64(text.bytes), text.signature)
    expect(signer.toSuiAddress()).toBe(own.SUI)
  })
})

/** Responds instead of the node if `answerTo` returns something. */
function nodeSays(answerTo: (method: string, params: unknown[]) => unknown) {
  const reach = globalThis.fetch
  const spy = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const text = String(init?.body)
    const { method, params } = text.startsWith('{') ? JSON.parse(text) : {}
    const result = answerTo(method, params)
    return result ? Response.json({ result }) : reach(url, init)
  })
  return () => spy.mockRestore()
}

/** Changes the response of the Sui node to a query. */
function suiNodeSays(alter: (name: string, asked: { type?: string }, data: object) => object) {
  const reach = globalThis.fetch
  const spy = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    const response = await reach(url, init)
    if (url !== on.nodes.sui) return response
    const { query, variables = {} } = JSON.parse(String(init?.body))
    const { data, errors } = await response.json()
    const name = query.match(/\w+ (\w+)/)[1]
    return Response.json({ data: data && alter(name, variables, data), errors })
  })
  return () => spy.mockRestore()
}

/** Lists a coin as an NFT. */
const asPiece = <Said extends object>(said: Said): Said =>
  JSON.parse(JSON.stringify(said).replace(/0x2::coin::Coin<[^"]+/g, '0x9::art::Picture'))

describe('whatever a node names, nothing else is given away', () => {
  test('it names a program for a token', async () => {
    await on.chains.fund({ chain: 'SOL', address: own.SOL, amount: '1' })
    await on.chains.fund({ chain: 'SOL', address: own.SOL, token: 'USDC', amount: '1' })
    const method = 'getTokenAccountsByOwner'
    const held = await rpc(on.nodes.solana, method, [
      own.SOL,
      { mint: USDC_SOLANA },
      { encoding: 'jsonParsed' },
    ])
    const altered = JSON.parse(JSON.stringify(held).replace(/Tokenkeg\w+/g, friend.SOL))
    const end = nodeSays((asked) => asked === method && altered)
    const sign = vi.spyOn(signer, 'eddsa')
    const pay = on.pay('SOL', 'USDC', friend.SOL, '1', { tokenAddress: USDC_SOLANA })
    await expect(pay.finally(end)).rejects.toThrow('答复有误')
    expect(sign).not.toHaveBeenCalled()
    sign.mockRestore()
  })

  test('it has a payment count long after this epoch', async () => {
    await on.chains.fund({ chain: 'SUI', address: own.SUI, amount: '1' })
    const end = suiNodeSays((name, _asked, data) =>
      name === 'getCurrentSystemState'
        ? { epoch: { ...Object(data).epoch, epochId: 99_999 } }
        : data,
    )
    const pay = on.pay('SUI', 'SUI', friend.SUI, '0.1')
    await expect(pay.finally(end)).rejects.toThrow('手机的日期不对')
  })

  test.each(['a token', 'an object'])('it names a coin of SUI for %s', async (asked) => {
    for (const amount of ['3', '4']) {
      await on.chains.fund({ chain: 'SUI', address: own.SUI, amount })
    }
    await on.chains.fund({ chain: 'SUI', address: own.SUI, token: 'USDC', amount: '1' })
    const [dear, ...rest] = await on.suiCoins(own.SUI)
    const [{ address: objectId } = { address: '' }] = await on.suiCoins(own.SUI, USDC_SUI)
    const end = suiNodeSays((name, { type }, data) => {
      const nodes = type?.includes(USDC_SUI) ? [dear] : rest
      if (name === 'getCoins') return { address: { objects: { nodes, pageInfo: {} } } }
      return name === 'multiGetObjects'
        ? asPiece({ multiGetObjects: [{ ...dear, address: objectId }] })
        : data
    })
    const pay =
      asked === 'a token'
        ? on.pay('SUI', 'USDC', friend.SUI, '1', { tokenAddress: USDC_SUI })
        : on.commands.sendSuiNft(
            { ...wallet, toAddress: friend.SUI, objectId, fee: 1 },
            startRun('sendSuiNft'),
          )
    await expect(pay.finally(end)).rejects.toThrow(/TypeMismatch|not available/)
    expect(await on.suiCoins(own.SUI)).toContainEqual(dear)
  })
})
