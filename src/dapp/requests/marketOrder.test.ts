/*
 * Checks what marketOrder reads from signed orders, and which orders endsSoon counts as short. The
 * test data go through parseTypedData first, because both functions take its analysis. Negative
 * units leave the wallet and positive ones arrive, while null means that the order can't be
 * summarized.
 */
import { expect, test } from 'vitest'
import { endsSoon, marketOrder } from './marketOrder'
import { parseTypedData } from './typedData'

const OWN = '0x2222222222222222222222222222222222222222'
const MARKET = '0x0000000000000068F116a894984e2DB1123eB395'
const CATS = '0x3333333333333333333333333333333333333333'
const COIN = `0x${'0'.repeat(40)}`

const item = (
  itemType: number,
  token: string,
  tokenId: string,
  startAmount: string,
  more = {},
) => ({
  itemType,
  token,
  identifierOrCriteria: tokenId,
  startAmount,
  endAmount: startAmount,
  ...more,
})
const cat = item(2, CATS, '7', '1')
/**
 * The amount falls from 900 to 5 while the order is open, so only 5 is certain.
 */
const price = item(0, COIN, '0', '900', { endAmount: '5', recipient: OWN })
/**
 * Goes to another account, so it must not appear as a gain.
 */
const fee = item(0, COIN, '0', '25', { recipient: CATS })

const read = (message: object, verifyingContract = MARKET, primaryType = 'OrderComponents') => {
  const types = { EIP712Domain: [{ name: 'verifyingContract', type: 'address' }] }
  const data = { types, primaryType, domain: { verifyingContract }, message }
  return marketOrder(parseTypedData(data, 1), OWN)
}

test('an NFT order shows the lowest price', () => {
  const order = { offerer: OWN, offer: [cat], consideration: [price, fee] }
  expect(read(order)).toEqual([
    { token: CATS, tokenId: '7', units: '-1' },
    { token: undefined, tokenId: undefined, units: '5' },
  ])
  // Without a payment to the signer, only the loss remains.
  expect(read({ ...order, consideration: [fee] })).toEqual([
    { token: CATS, tokenId: '7', units: '-1' },
  ])
  expect(read(order, CATS)).toBeNull()
  // Type 4 accepts any NFT that meets a criterion, so there is no definite item to show.
  expect(read({ ...order, offer: [item(4, CATS, '0', '1')] })).toBeNull()
  // The missing list causes an exception, which marketOrder turns into null.
  expect(read({ ...order, offer: undefined })).toBeNull()
})

test('a bulk order shows each item and each price', () => {
  const order = { offerer: OWN, offer: [cat], consideration: [price, fee] }
  const other = { ...order, offer: [item(2, CATS, '8', '1')] }
  // Fills up the tree. The zero offerer excludes it from the result.
  const empty = { offerer: COIN, offer: [], consideration: [] }
  const readBulk = (...tree: object[]) => read({ tree }, MARKET, 'BulkOrder')
  const coins = { token: undefined, tokenId: undefined, units: '5' }
  // The coins stay two entries of 5 and don't become 10, because each order can be filled alone.
  expect(readBulk([order, other], [empty, empty])).toEqual([
    { token: CATS, tokenId: '7', units: '-1' },
    coins,
    { token: CATS, tokenId: '8', units: '-1' },
    coins,
  ])
  // One order of another account makes the whole list unknown, instead of being left out silently.
  expect(readBulk([order, { ...other, offerer: CATS }])).toBeNull()
  expect(readBulk([empty, empty])).toBeNull()
})

test('a token order shows gains only for the signer', () => {
  const paid = { sellToken: CATS, sellAmount: '100', feeAmount: '2' }
  // The repeated "Ee" address means the chain's own coin, and the zero receiver means the seller.
  const order = { ...paid, buyToken: `0x${'Ee'.repeat(20)}`, buyAmount: '7', receiver: COIN }
  const readTokens = (message: object) =>
    read(message, '0x9008D19f58AAbD9eD0D60971565AA8510560ab41', 'Order')
  // The fee is paid on top: 100 + 2 = 102.
  expect(readTokens(order)).toEqual([
    { token: CATS, units: '-102' },
    { token: undefined, units: '7' },
  ])
  expect(readTokens({ ...order, receiver: CATS })).toEqual([{ token: CATS, units: '-102' }])
})

test('only token orders count as short, because NFT orders are valid on chains with worthless stablecoins', () => {
  const soon = Math.floor(Date.now() / 1000) + 600
  const ends = (message: object) => endsSoon(parseTypedData({ message }, 1))
  // Only validTo is read. Without it the end counts as infinite, although endTime is ten minutes
  // away.
  expect(ends({ offer: [], consideration: [], endTime: soon })).toBe(false)
  expect(ends({ validTo: soon })).toBe(true)
})
