import { bytesToHex } from '@noble/hashes/utils.js'
import { movesIn } from './evmMoves'
import { ask, callData, read, simulate, simulateInBlock } from './evmQuestions'
import { isNew, leftAfter } from './evmRights'
import {
  type Foreseen,
  failedTrial,
  GIVES_TOKENS,
  MAY_DO_MORE,
  UNFORESEEN,
  worseOf,
} from './foreseen'
import { type Call, foreseenFrom, NOBODY, readCall } from './readCall'
import { type Right, rightKey, type Sum } from './things'

/** A site could have its trial report things without end. */
const MOST_LOGS = 2000

/** Runs calls one after the other and tells what the last one reports. */
async function tryOut(node: string, wallet: string, tried: Call[]) {
  try {
    const [outcomes, inBlock] = await Promise.all([
      simulate(node, tried),
      simulateInBlock(node, wallet, tried).catch(() => []), // not every node pretends so much
    ])
    const outcome = outcomes.at(-1)
    if (!outcome) return 'unknown'
    const { status, logs = [] } = inBlock.at(-1) ?? outcome
    const isDone = status === '0x1' && outcome.status === '0x1'
    return isDone && logs.length <= MOST_LOGS ? logs : 'fails'
  } catch {
    // A contract can keep its trial from ending: only a node that tries out nothing at all cannot tell.
    return simulate(node, [{ from: NOBODY, to: NOBODY }]).then(
      () => 'fails',
      () => 'unknown',
    )
  }
}

/** How a token becomes coins again. Of a deposit some contracts keep half when it comes back early. */
const TAKES_OUT = callData('withdraw(uint256)')

/** So long are the data of a call without arguments. */
const METHOD = 10
/** Smaller numbers are amounts. */
const LEAST_ADDRESS = 2n ** 100n

/**
 * Whether a call names nobody but the wallet, and would do the same for anybody with as many coins: so it
 * uses nothing that the wallet keeps there, nor lets others do so.
 */
async function isForAnybody(node: string, earlier: Call[], call: Call): Promise<boolean> {
  const { from, data = '', value } = call
  const wallet = from.slice(2).toLowerCase()
  const words = data.slice(10).match(/.{1,64}/g) ?? []
  const isHarmless = (word: string) =>
    word === wallet.padStart(64, '0') || BigInt(`0x${word}`) < LEAST_ADDRESS
  if (!words.every((word) => isHarmless(word.padEnd(64, '0')))) return false
  // Nobody knows him before, and could let him keep as much there.
  const stranger = bytesToHex(crypto.getRandomValues(new Uint8Array(20)))
  const theirs = { ...call, from: `0x${stranger}`, data: data.replaceAll(wallet, stranger) }
  const outcomes = await Promise.all([
    simulate(node, [...earlier, call]),
    simulate(node, [...earlier, { from, to: theirs.from, value }, theirs]),
  ])
  const [own, others] = outcomes.map((calls) => {
    const { status, logs = [] } = calls.at(-1) ?? {}
    const reports = logs.map(({ address, topics, data }) => [address, topics, data])
    return JSON.stringify([status, reports]).toLowerCase().replaceAll(stranger, wallet)
  })
  return own === others
}

/** Whether a call can do no more than its trial shows; `isAll` where its own words say as much. */
async function isExplained(
  node: string,
  earlier: Call[],
  call: Call & { data: string },
  changes: Sum[],
  isAll: boolean,
): Promise<boolean> {
  const { to, data } = call
  const coins = changes.find(({ token }) => !token)?.units
  const isSame = ({ token, units }: Sum) => token === to?.toLowerCase() && units === `-${coins}`
  if (data.startsWith(TAKES_OUT) && changes.length === 2 && changes.some(isSame)) return true
  // A contract can try to look generous with things of others, and keep them once it is paid.
  const isPromised = changes.some(
    ({ token, units }) => !units.startsWith('-') && token !== to?.toLowerCase(),
  )
  if (isPromised) return false
  if (isAll) return true
  const isOffer = data.length === METHOD || changes.some(({ token }) => token)
  return isOffer && isForAnybody(node, earlier, call).catch(() => false)
}

export async function decimalsOf(node: string, token: string): Promise<number> {
  const decimals = await read(node, token, 'decimals()')
  if (decimals === undefined) throw new Error('该网络上没有这个代币')
  return Number(decimals)
}

const keepsPieces = async (node: string, contract = '') =>
  (await ask(node, contract, 'supportsInterface(bytes4)', `0x80ac58cd${'0'.repeat(56)}`)) === 1n

/**
 * What a call would do to the wallet it comes from, by what it says and by what a trial shows. Others of
 * the wallet can come `before` it.
 */
export async function foreseeEvm(
  node: string,
  call: Call,
  before: Omit<Call, 'from'>[] = [],
): Promise<Foreseen> {
  const { from, to } = call
  const data = call.data?.toLowerCase() ?? ''
  const earlier = before.map((one) => ({ ...one, from }))
  const [logs, left] = await Promise.all([
    // Not every node tries out how a contract is made.
    to === undefined ? [] : tryOut(node, from, [...earlier, call]),
    leftAfter(node, earlier, call).catch(() => []),
  ])
  if (typeof logs === 'string') {
    const hasPieces = Boolean(call.data) && (await keepsPieces(node, to))
    const { isAll, ...said } = readCall(call, () => hasPieces)
    if (logs === 'fails') return worseOf(said, failedTrial)
    return isAll ? said : { ...said, risks: [...said.risks, UNFORESEEN] }
  }
  const wallet = from.toLowerCase()
  const moves = movesIn(logs)
  const pieces = new Set(moves.filter(({ piece }) => piece).map(({ token }) => token))
  const { isAll, ...said } = readCall(call, (contract) => pieces.has(contract))
  const tried = foreseenFrom(moves, wallet)
  const [isKnown, ...areNew] = await Promise.all([
    isExplained(node, earlier, { ...call, data }, tried.changes, isAll),
    ...tried.rights.map((right) => isNew(node, wallet, right)),
  ])
  const rights = tried.rights.filter((_, place) => areNew[place])
  const isSaid = (right: Right) => said.rights.some((one) => rightKey(one) === rightKey(right))
  const risks = [
    ...(rights.every(isSaid) ? [] : [GIVES_TOKENS]),
    // Contracts report what they like: what the wallet keeps in one can change hands in silence.
    ...(isKnown ? [] : [MAY_DO_MORE]),
  ]
  return worseOf(said, { ...tried, rights: [...rights, ...left], risks })
}

/** The same with the decimals of its tokens, for the owner's eyes. */
export async function countEvm(node: string, foreseen: Foreseen): Promise<Foreseen> {
  const counted = <Kind extends Sum>(sums: Kind[]) =>
    Promise.all(
      sums.map(async (sum) => {
        const { token, piece } = sum
        if (piece) return sum
        const decimals = token ? Number((await ask(node, token, 'decimals()')) % 256n) : 18
        return { ...sum, decimals }
      }),
    )
  const { changes, rights = [] } = foreseen
  const all = await Promise.all([counted(changes), counted(rights)])
  return { ...foreseen, changes: all[0], rights: all[1] }
}
