/*
 * Plays the life of the gift NFTs against a running service: two people list them, one sends hers
 * to the other over the local Polygon chain, and both histories and the receiver's inbox must show
 * it. The transfers are built with the app's own encoder, so the test also fails when the app and
 * the contracts disagree.
 */
import { createWalletClient, type Hex, http } from 'viem'
import { generatePrivateKey, privateKeyToAccount } from 'viem/accounts'
import { polygon } from 'viem/chains'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { NftItem } from '../../../src/wallet/balances/fetchBalances'
import { encodeNftTransfer } from '../../../src/wallet/nft/encodeNftTransfer'
import { startService, type TestService } from '../../testClient'

let running: TestService
beforeAll(async () => {
  running = await startService()
})
afterAll(() => running.end())

async function person(email: string) {
  const { token } = running.signIn(email)
  const account = privateKeyToAccount(generatePrivateKey())
  await running.addWallet(token, [{ family: 'EVM', address: account.address }])
  const get = async (path: string) => (await running.call('GET', path, { token })).body
  const nfts = async (): Promise<NftItem[]> => (await get('/nft/list')).list
  return { token, account, address: account.address, get, nfts }
}

test('new wallets have two NFTs, which the app can transfer', async () => {
  const [ann, bob] = [await person('ann@example.test'), await person('bob@example.test')]
  // Concurrent requests give them only once.
  const [given, , others] = await Promise.all([ann.nfts(), ann.nfts(), bob.nfts()])
  // The order is fixed too: the unique postcard first, then the sticker with its three copies.
  expect(given.map(({ tokenType, balance }) => [tokenType, balance])).toEqual([
    ['ERC721', '1'],
    ['ERC1155', '3'],
  ])
  expect((await fetch(given[0]?.image ?? '')).headers.get('content-type')).toMatch('image/svg')

  const wallet = createWalletClient({
    account: ann.account,
    chain: polygon,
    transport: http(`${running.service.origin}/chain/evm/POLYGON`),
  })
  // One transfer at a time, as the client asks the chain for the nonce of each.
  for (const nft of given) {
    const data = encodeNftTransfer(nft, ann.address, bob.address, nft.tokenId ?? '') as Hex
    const txHash = await wallet.sendTransaction({ to: nft.contract as Hex, data })
    await running.call('POST', '/tx/record', {
      token: ann.token,
      body: {
        ...{ chain: 'POLYGON', txHash, fromAddress: ann.address, toAddress: bob.address },
        ...{ tokenSymbol: nft.name, amountRaw: nft.balance },
      },
    })
  }
  await vi.waitUntil(async () => (await ann.nfts()).length === 0, { timeout: 20_000 })
  // Bob may already hold the same sticker. Copies of one sticker share an entry, so distinct names
  // are counted: 4, or 3 if both got the same one.
  expect(await bob.nfts()).toHaveLength(new Set([...given, ...others].map(({ name }) => name)).size)
  const names = given.map(({ name }) => name).sort()
  const readField = async (path: string, field: string) =>
    (await bob.get(path)).list.map((row: Record<string, string>) => row[field]).sort()
  // History and inbox follow the chain with a delay, so the checks repeat for up to 10 seconds.
  await vi.waitFor(async () => {
    expect(await readField('/tx?category=in', 'token_symbol')).toEqual(
      expect.arrayContaining(names),
    )
    const expectedNames = names.map((name) => expect.stringContaining(name ?? ''))
    expect(await readField('/notifications?box=tx', 'title')).toEqual(
      expect.arrayContaining(expectedNames),
    )
  }, 10_000)
  const rows = (await ann.get('/tx?category=out')).list
  expect(rows.map((row: { token_symbol: string }) => row.token_symbol)).toEqual(
    expect.arrayContaining(given.map(({ name }) => name)),
  )
})
