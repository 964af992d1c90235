import {
  type Foreseen,
  failedTrial,
  GIVES_TOKENS,
  type Shift,
  TAKES_KEPT,
  takersOfKept,
  UNFORESEEN,
  worseOf,
} from './foreseen'
import { patiently, rpc } from './node'
import {
  type Call,
  foreseenFrom,
  list,
  type Move,
  moveIn,
  NOBODY,
  number,
  readCall,
  signatureHash,
} from './readCall'
import { type Right, rightKey, type Sum, thingKey } from './things'

/** What contracts report, in the words of the table of methods. */
const EVENTS = {
  'Transfer(address,address,uint256)': 'pay from to number',
  'TransferSingle(address,address,address,uint256,uint256)': 'pay by from to piece units',
  'Approval(address,address,uint256)': 'allow from to number',
  'ApprovalForAll(address,address,bool)': 'allow from to all',
  // Of a contract that passes on what it may spend itself.
  'Approval(address,address,address,uint160,uint48)': 'allow from token to units',
  'Permit(address,address,address,uint160,uint48,uint48)': 'allow from token to units',
}
/** Of the token that stands for the chain's coin, as coins are put in or taken out. */
const EXCHANGES = {
  'Deposit(address,uint256)': 'pay to units',
  'Withdrawal(address,uint256)': 'pay from units',
}
const byTopic = (table: Record<string, string>) =>
  new Map(Object.entries(table).map(([name, does]) => [`0x${signatureHash(name)}`, does]))
const events = byTopic(EVENTS)
const exchanges = byTopic(EXCHANGES)
const BATCH = `0x${signatureHash('TransferBatch(address,address,address,uint256[],uint256[])')}`

/** Trials report moves of the chain's coin like those of a token at this address. */
const COIN = '0xeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeeee'

export type Log = { address: string; topics: string[]; data: string }

/** What changes hands, and what others may take, by the contracts' own reports. */
export function movesIn(logs: Log[]): Move[] {
  return logs.flatMap(({ address, topics: [event = '', ...topics], data: rest }) => {
    const contract = address.toLowerCase()
    const data = rest.slice(2).toLowerCase()
    const indexed = topics.map((topic) => topic.slice(2).toLowerCase()).join('')
    const usual = { from: '', token: contract === COIN ? undefined : contract }
    const read = (does: string, args: string): Move => ({
      ...moveIn(does, args, usual, topics.length === 3),
      by: contract,
    })
    if (event === BATCH) {
      const units = list(data, 1, number)
      return list(data, 0, number).map((piece, place) => ({
        ...read('pay by from to', indexed),
        piece: String(piece),
        units: String(units[place] ?? 0),
      }))
    }
    const isExchanged = logs.some(
      (log) =>
        log.address.toLowerCase() === COIN &&
        log.data === rest &&
        log.topics.some((topic) => topic.toLowerCase().endsWith(contract.slice(2))),
    )
    // Some of them report the same as a transfer from or to nobody, too.
    const isReported = logs.some(
      (log) =>
        log.address === address &&
        log.data === rest &&
        log.topics.length === 3 &&
        log.topics.includes(topics[0] ?? '') &&
        log.topics.some((topic) => BigInt(topic) === 0n),
    )
    const exchange = isExchanged && !isReported ? exchanges.get(event) : undefined
    const does = events.get(event) ?? exchange
    return does ? [read(does, indexed + data)] : []
  })
}

/** In wei: so little is paid only to hide something. */
const DUST = 10n ** 13n

const shiftsIn = (moves: Move[]): Shift[] =>
  moves
    .filter(({ token, units }) => token || BigInt(units) > DUST)
    .filter(({ does, from, to }) => does === 'pay' && from !== NOBODY && to !== NOBODY)
    .flatMap(({ from, to, units, ...what }) => [
      { holder: from, thing: thingKey(what), units: -BigInt(units) },
      { holder: to, thing: thingKey(what), units: BigInt(units) },
    ])

type Outcome = { logs: Log[]; answer: string }

const simulate = <Block>(node: string, calls: object[]) => {
  const blocks = { blockStateCalls: [{ calls }], traceTransfers: true }
  return patiently(() => rpc<Block[]>(node, 'eth_simulateV1', [blocks, 'pending']))
}

/** Runs calls on the present state of the chain, with all that is on its way there, and tells of the last. */
async function tryOut(node: string, ...tried: Call[]): Promise<Outcome | 'fails' | 'unknown'> {
  const calls = tried.map(({ from, to, data, value = 0n }) => {
    return { from, to, data, value: `0x${value.toString(16)}` }
  })
  type Block = { calls: { status: string; logs?: Log[]; returnData?: string }[] }
  try {
    const [block] = await simulate<Block>(node, calls)
    const outcome = block?.calls.at(-1)
    if (!outcome) return 'unknown'
    const { status, logs = [], returnData: answer = '0x' } = outcome
    return status === '0x1' ? { logs, answer } : 'fails'
  } catch {
    // A contract can keep its trial from ending: only a node that tries out nothing at all cannot tell.
    return simulate(node, [{ from: NOBODY, to: NOBODY }]).then(
      () => 'fails',
      () => 'unknown',
    )
  }
}

function callData(method: string, ...args: (string | bigint)[]): string {
  const words = args.map((arg) => BigInt(arg).toString(16).padStart(64, '0'))
  return `0x${signatureHash(method).slice(0, 8)}${words.join('')}`
}

/** The answer's first word, or nothing where there is no such method. */
async function read(node: string, to: string, method: string, ...args: (string | bigint)[]) {
  const data = callData(method, ...args)
  const answer = await rpc<string>(node, 'eth_call', [{ to, data }, 'pending'])
  return answer.length > 2 ? number(answer.slice(2), 0) : undefined
}

/** Without an answer 0. */
const ask = (...question: Parameters<typeof read>) =>
  read(...question).then(
    (answer = 0n) => answer,
    () => 0n,
  )

export async function decimalsOf(node: string, token: string): Promise<number> {
  const decimals = await read(node, token, 'decimals()')
  if (decimals === undefined) throw new Error('该网络上没有这个代币')
  return Number(decimals)
}

const keepsPieces = async (node: string, contract = '') =>
  (await ask(node, contract, 'supportsInterface(bytes4)', `0x80ac58cd${'0'.repeat(56)}`)) === 1n

/** Tokens also report what is left of a right when some of it is used: only what was added counts. */
async function isNew(node: string, owner: string, right: Right): Promise<boolean> {
  const { token = '', piece, spender, units } = right
  if (piece === undefined) {
    return (await ask(node, token, 'allowance(address,address)', owner, spender)) < BigInt(units)
  }
  if (piece === 'all') {
    return !(await ask(node, token, 'isApprovedForAll(address,address)', owner, spender))
  }
  return (await ask(node, token, 'getApproved(uint256)', BigInt(piece))) !== BigInt(spender)
}

/** So small a part of a right may be left once it was used. */
const REST = 50n

/** The rights that some calls give and the last one does not use up. */
async function leftAfter(node: string, before: Call[], last: Call): Promise<Right[]> {
  const given = before.flatMap((call) => readCall(call).rights)
  const areLeft = given.map(async ({ token: to = '', spender, units }) => {
    const { from } = last
    const data = callData('allowance(address,address)', from, spender)
    const left = await tryOut(node, ...before, last, { from, to, data })
    return typeof left === 'object' && number(left.answer.slice(2), 0) * REST > BigInt(units)
  })
  const found = await Promise.all(areLeft)
  return given.filter((_, place) => found[place])
}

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
  // A new contract has no rights yet: nothing but coins can go along.
  const earlier = before.map((one) => ({ ...one, from }))
  const [outcome, left] = await Promise.all([
    to === undefined ? { logs: [] } : tryOut(node, ...earlier, call),
    leftAfter(node, earlier, call),
  ])
  if (outcome === 'fails' || outcome === 'unknown') {
    const hasPieces = Boolean(call.data) && (await keepsPieces(node, to))
    const { isAll, ...said } = readCall(call, () => hasPieces)
    if (outcome === 'fails') return worseOf(said, failedTrial)
    return isAll ? said : { ...said, risks: [...said.risks, UNFORESEEN] }
  }
  const wallet = from.toLowerCase()
  const moves = movesIn(outcome.logs)
  const pieces = new Set(moves.filter(({ piece }) => piece).map(({ token }) => token))
  const { isAll: _, ...said } = readCall(call, (contract) => pieces.has(contract))
  const tried = foreseenFrom(moves, wallet)
  const areNew = await Promise.all(tried.rights.map((right) => isNew(node, wallet, right)))
  const rights = tried.rights.filter((_, place) => areNew[place])
  const isSaid = (right: Right) => said.rights.some((one) => rightKey(one) === rightKey(right))
  const takers = takersOfKept(wallet, shiftsIn(moves))
  const recipients = [...tried.recipients, ...takers]
  const risks = [
    ...(rights.every(isSaid) ? [] : [GIVES_TOKENS]),
    ...(takers.length > 0 ? [TAKES_KEPT] : []),
  ]
  return worseOf(said, { ...tried, rights: [...rights, ...left], recipients, risks })
}

/** The same with the decimals of its tokens, for the owner's eyes. */
export async function countEvm(node: string, foreseen: Foreseen): Promise<Foreseen> {
  const counted = <Kind extends Sum>(sums: Kind[]) =>
    Promise.all(
      sums.map(async (sum) => {
        const { token, piece } = sum
        if (piece) return sum
        const decimals = token ? Number(await ask(node, token, 'decimals()')) : 18
        return { ...sum, decimals }
      }),
    )
  const [changes, rights] = await Promise.all([
    counted(foreseen.changes),
    counted(foreseen.rights ?? []),
  ])
  return { ...foreseen, changes, rights }
}
