import {
  getAddress,
  getContractAddress,
  keccak256,
  parseAbi,
  parseEventLogs,
  type RpcLog,
  toHex,
  zeroAddress,
} from 'viem'
import { privateKeyToAccount } from 'viem/accounts'
import type { Leg } from '../../chains/ledger'

export const maker = privateKeyToAccount(keccak256(toHex('Zelvian collections')))
const contractOf = (nonce: bigint) => getContractAddress({ from: maker.address, nonce })
export const postcards = contractOf(0n)
export const stickers = contractOf(1n)

/** Returns the name of an NFT. */
export const PIECES = { [postcards]: 'Postcard', [stickers]: 'Drop' }

const events = parseAbi([
  'event Transfer(address indexed from, address indexed to, uint256 indexed id)',
  'event TransferSingle(address indexed operator, address indexed from, address indexed to, uint256 id, uint256 value)',
])

/**
 * Lists transferred NFTs, but only of known collections: anybody can create one and send NFTs to
 * everybody. Newly minted ones are gifts of the app.
 */
export function pieceLegs(all: RpcLog[]): (Leg & { symbol: string })[] {
  const logs = all.filter(({ address }) => getAddress(address) in PIECES)
  return parseEventLogs({ abi: events, logs }).flatMap(({ address, eventName, args }) => {
    const contract = getAddress(address)
    const { from, to, id } = args
    if (from === zeroAddress) return []
    const units = eventName === 'Transfer' ? 1n : args.value
    return [{ from, to, token: `${contract}/${id}`, units, symbol: `${PIECES[contract]} #${id}` }]
  })
}

export const isPiece = (token: string): boolean => token.includes('/')
