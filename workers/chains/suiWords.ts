import { bcs } from '@mysten/sui/bcs'
import type { SuiMoveNormalizedModule, SuiMoveNormalizedType } from '@mysten/sui/jsonRpc'
import { Transaction, type TransactionDataBuilder } from '@mysten/sui/transactions'
import {
  fromBase64,
  normalizeStructTag,
  normalizeSuiAddress,
  parseStructTag,
  SUI_TYPE_ARG,
  toHex,
} from '@mysten/sui/utils'
import { type Foreseen, GIVES_OBJECTS, GIVES_WALLET, TAKES_KEPT, TAKES_MORE } from './foreseen'
import { NodeRefusedError, rpc } from './node'
import { FOR_ALL, holderOf, isOfChain, MOST_FEE, SIGNERS } from './suiTypes'

type Command = TransactionDataBuilder['commands'][number]
type Argument = Extract<Command, { $kind: 'SplitCoins' }>['SplitCoins']['coin']
type Call = Extract<Command, { $kind: 'MoveCall' }>['MoveCall']

const SUI = normalizeStructTag(SUI_TYPE_ARG)

/** An object of the wallet with all that is in it. */
type Whole = { coin?: string; id: string; type: string }

/** A call's result that nobody has paid for. It could come from a deposit that the program keeps for the wallet. */
type PaidOut = { maker: Call; place: number }

/** What a program gave for coins. */
type Bought = { bought: true }

type Part = { coin: string; units: bigint } | Whole | PaidOut | Bought

/** What a command works with. */
type Value = Part[]

/** What a program gets into its hands beside sums. */
type Run = {
  call: Call
  /** Types of what the wallet keeps: its objects, and what everybody may use but names it. */
  kept: string[]
  /** Of all else that the program may change: others could keep something there. */
  open: string[]
  paidOut: PaidOut[]
  /** Its plain arguments, by their place. */
  words: (Uint8Array | undefined)[]
}

/** Of the chain's own, such as "2::coin::split". */
const nameOf = (call: Call) => `${Number(call.package)}::${call.module}::${call.function}`

/** More than any call has. */
const MOST_RESULTS = 16

type Found = { data?: { type?: string; owner?: unknown; bcs?: { bcsBytes?: string } } }

/**
 * What a transaction hands over by its own words. On this chain a program gets at nothing else that the
 * wallet holds, so it is the most that can be taken, whatever it did in a trial. Sums are told by the words
 * alone; what an object is, and whose, is known from the node. `areNew`: of each thing that is passed on,
 * whether the wallet gets it and had nothing of it before.
 */
export async function readSui(
  node: string,
  sender: string,
  transaction: string,
): Promise<{ said: Foreseen; areNew: boolean[] }> {
  const { inputs, commands, gasData } = Transaction.from(transaction).getData()
  const named = inputs.map(
    ({ Object: object }) => (object?.ImmOrOwnedObject ?? object?.SharedObject)?.objectId,
  )
  const ids = named.filter((id) => id !== undefined)
  const options = { showType: true, showOwner: true, showBcs: true }
  const found = ids.length ? await rpc<Found[]>(node, 'sui_multiGetObjects', [ids, options]) : []
  const objects = new Map(ids.map((id, index) => [id, found[index]?.data]))

  const taken = new Map<string, bigint>()
  const recipients = new Set<string>()
  const runs: Run[] = []
  const risks = new Set<string>()
  const areNew: boolean[] = []

  const gas: Value = [{ id: 'gas', coin: SUI, type: `0x2::coin::Coin<${SUI}>` }]
  const brought = inputs.map(({ Object: object, FundsWithdrawal: funds }, place): Value => {
    if (funds) {
      const coin = normalizeStructTag(funds.typeArg.Balance)
      return [{ coin, units: BigInt(funds.reservation.MaxAmountU64) }]
    }
    const [id = '', found] = [named[place], objects.get(named[place] ?? '')]
    // In the newer way an owner's things are named like those that are everybody's.
    const isOwn = object?.ImmOrOwnedObject || holderOf(found ?? {}) === sender
    return isOwn ? [wholeOf(id, found?.type)] : []
  })
  const made: Value[][] = []

  /** Always the same one, for more may be joined to it. */
  function resultOf(command: number, place = 0): Value {
    const results = made[command] ?? []
    const value = results[place] ?? []
    results[place] = value
    return value
  }
  function valueAt(argument: Argument | undefined): Value {
    switch (argument?.$kind) {
      case 'GasCoin':
        return gas
      case 'Input':
        return brought[argument.Input] ?? []
      case 'Result':
        return resultOf(argument.Result)
      case 'NestedResult':
        return resultOf(...argument.NestedResult)
    }
    return []
  }
  const bytesAt = (argument: Argument | undefined) => {
    const pure = argument?.$kind === 'Input' ? inputs[argument.Input]?.Pure : undefined
    return pure && fromBase64(pure.bytes)
  }

  /** What everybody uses, where it may be changed. */
  function sharedAt(argument: Argument): { type: string; isKept: boolean }[] {
    const object = argument.$kind === 'Input' ? inputs[argument.Input]?.Object : undefined
    const { objectId = '', mutable } = object?.SharedObject ?? {}
    const { type = '', bcs, ...found } = objects.get(objectId) ?? {}
    if (!mutable || holderOf(found) === sender) return []
    const isNamed = toHex(fromBase64(bcs?.bcsBytes ?? '')).includes(sender.slice(2))
    return [{ type, isKept: isNamed && !FOR_ALL.test(type) }]
  }

  function split(source: Value, amount: Argument | undefined): Value {
    const bytes = bytesAt(amount)
    const whole = source.find((part) => 'id' in part)
    // How much a program names is not known before.
    if (!bytes) return [...source]
    let units = BigInt(bcs.u64().parse(bytes))
    if (whole) return whole.coin ? [{ coin: whole.coin, units }] : [whole]
    const parts: Value = source.filter(isMade)
    for (const part of source) {
      if (!('units' in part)) continue
      const some = part.units < units ? part.units : units
      parts.push({ coin: part.coin, units: some })
      part.units -= some
      units -= some
    }
    return parts
  }

  function leave(value: Value, keep: (part: Whole) => void) {
    for (const part of value) {
      if ('id' in part) keep(part)
      else if ('units' in part) {
        taken.set(part.coin, (taken.get(part.coin) ?? 0n) + part.units)
        part.units = 0n // it cannot be taken twice
      }
    }
  }

  /** Answers whether they stay with the wallet. */
  function give(values: Value[], to: Argument | undefined): boolean {
    const bytes = bytesAt(to)
    const holder = bytes && bcs.Address.parse(bytes)
    if (holder === sender) return true
    const isOwn = !values.flat().every(isMade)
    if (holder && isOwn) recipients.add(holder)
    if (values.flat().some((part) => 'maker' in part)) risks.add(TAKES_KEPT)
    for (const value of values) leave(value, () => risks.add(GIVES_OBJECTS))
    return false
  }

  const join = (target: Value, sources: Value[]) => {
    for (const source of sources) target.push(...source.splice(0))
  }

  function run(call: Call): Value[] {
    const values = call.arguments.map(valueAt)
    const [first = [], second = []] = values
    switch (nameOf(call)) {
      case '2::coin::split':
        return [split(first, call.arguments[1])]
      case '2::coin::join':
        join(first, [second])
        return []
      case '2::coin::value':
      case '3::sui_system::request_withdraw_stake': // pays the sender
        return []
      case '2::transfer::public_transfer':
        give([first], call.arguments[1])
        return []
    }
    const paidOut = values.flat().filter((part) => 'maker' in part)
    const isPaid = values
      .flat()
      .some((part) => ('id' in part ? part.coin : 'units' in part ? part.units : 'bought' in part))
    const passed = values.flat().filter(isMade)
    const shared = call.arguments.flatMap(sharedAt)
    const typesOf = (areKept: boolean) =>
      shared.filter(({ isKept }) => isKept === areKept).map(({ type }) => type)
    const [kept, open] = [typesOf(true), typesOf(false)]
    for (const value of values) {
      leave(value, ({ id, type }) => {
        // Nobody owns what cannot change.
        if (objects.get(id)?.owner !== 'Immutable') kept.push(type)
      })
    }
    runs.push({ call, kept, open, paidOut, words: call.arguments.map(bytesAt) })
    const places = [...Array(MOST_RESULTS).keys()]
    if (isOfChain(`${call.package}::`)) {
      // One thing may have been put into another.
      for (const value of values) value.push(...passed.filter((part) => !value.includes(part)))
      return places.map(() => [...passed])
    }
    // What comes of a deposit stays one, whatever is paid beside it.
    const isBought = isPaid && !paidOut.length && !kept.length
    return places.map((place) => [isBought ? { bought: true } : { maker: call, place }])
  }

  for (const command of commands) {
    switch (command.$kind) {
      case 'SplitCoins': {
        const source = valueAt(command.SplitCoins.coin)
        made.push(command.SplitCoins.amounts.map((amount) => split(source, amount)))
        break
      }
      case 'MergeCoins': {
        const target = valueAt(command.MergeCoins.destination)
        const sources = command.MergeCoins.sources.map(valueAt)
        const isOwn = target.some((part) => 'id' in part)
        areNew.push(...sources.map((value) => isOwn && value.every(isMade)))
        join(target, sources)
        made.push([])
        break
      }
      case 'TransferObjects': {
        const { objects, address } = command.TransferObjects
        const values = objects.map(valueAt)
        const stays = give(values, address)
        areNew.push(...values.map((value) => stays && value.every(isMade)))
        made.push([])
        break
      }
      case 'MakeMoveVec':
        if (command.MakeMoveVec.elements.flatMap(sharedAt).length) risks.add(TAKES_MORE)
        made.push([command.MakeMoveVec.elements.flatMap(valueAt)])
        break
      case 'MoveCall':
        made.push(run(command.MoveCall))
        break
      default:
        made.push([])
    }
  }

  const used = [
    ...[...objects.values()].map((object) => object?.type ?? ''),
    ...commands.map(({ MoveCall: call }) => (call ? `${call.package}::${call.module}::` : '')),
  ]
  // A program could fill up the chain's storage with it, and have that paid back to its maker.
  const budget = gasData.owner === sender ? BigInt(gasData.budget ?? 0) : 0n
  if (budget > MOST_FEE) taken.set(SUI, (taken.get(SUI) ?? 0n) + budget)

  const areLimited = await Promise.all(runs.map((one) => isLimited(node, sender, one)))
  if (used.some((name) => SIGNERS.test(name))) risks.add(GIVES_WALLET)
  if (areLimited.includes(false)) risks.add(TAKES_MORE)
  const changes = [...taken]
    .filter(([, units]) => units)
    .map(([coin, units]) => ({ token: coin === SUI ? undefined : coin, units: String(-units) }))
  return { said: { changes, recipients: [...recipients], risks: [...risks] }, areNew }
}

/** Whether a program has made it, so that the wallet had none of it before. */
const isMade = (part: Part) => 'maker' in part || 'bought' in part

function wholeOf(id: string, type = ''): Part {
  const [, coin] = /^0x0*2::coin::Coin<(.+)>$/.exec(type) ?? []
  return { id, type, coin: coin && normalizeStructTag(coin) }
}

const NOBODY = normalizeSuiAddress('0x0')
/** So many hexadecimal digits an address has. */
const KEY = 64

type Module = Pick<SuiMoveNormalizedModule, 'address' | 'exposedFunctions' | 'structs'>

/** A module as the chain keeps it; null for one that nobody knows. */
const moduleAt = (node: string, place: string, name: string): Promise<Module | null> =>
  rpc<Module | null>(node, 'sui_getNormalizedMoveModule', [place, name]).catch((error) => {
    if (error instanceof NodeRefusedError) return null
    throw error
  })

/** The chain's own calls that give back all that they get, in another form. */
const HANDS_BACK =
  /^(1::(option|vector)::\w+|2::coin::(from|into)_balance|2::balance::(join|split|withdraw_all)|2::(coin|balance)::destroy_zero)$/

/**
 * Whether a program can take no more than the sums that it gets. In the wallet's name it may do what it likes
 * with each object of another program, and to see a key is enough to open what that is for. With its own
 * things it does what everybody knows it for, but on behalf of whom the arguments name, and a lender or an
 * exchange moves what the wallet keeps there to others: into their accounts, or by a trade at any price.
 */
async function isLimited(
  node: string,
  sender: string,
  { call, kept, open, paidOut, words }: Run,
): Promise<boolean> {
  const isForAll = open.every((type) => FOR_ALL.test(type))
  if (isOfChain(`${call.package}::`)) {
    const isHandedBack = !paidOut.length || HANDS_BACK.test(nameOf(call))
    return isHandedBack && isForAll && !kept.length
  }
  const own = await moduleAt(node, call.package, call.module)
  const parameters = own?.exposedFunctions[call.function]?.parameters
  if (!parameters) return false
  // Types go by the address where a module was first published.
  const origin = normalizeSuiAddress(own.address)
  const isOwn = (type: string) =>
    type && !isOfChain(type) && parseStructTag(type).address === origin
  const namesOther = words.some(
    (bytes, place) =>
      JSON.stringify(parameters[place] ?? '').includes('Address') &&
      !(bytes && isFor(sender, bytes)),
  )
  if (namesOther || !kept.every(isOwn) || (kept.length > 0 && !isForAll)) return false
  if (!open.every((type) => isOwn(type) || FOR_ALL.test(type))) return false
  const areHarmless = paidOut.map(async ({ maker, place }) => {
    const from = await moduleAt(node, maker.package, maker.module)
    const isBack = normalizeSuiAddress(from?.address ?? '') === origin
    return isWorthless(node, from?.exposedFunctions[maker.function]?.return[place], isBack)
  })
  return !(await Promise.all(areHarmless)).includes(false)
}

/** Whether some bytes name nobody but the wallet. */
const isFor = (sender: string, bytes: Uint8Array) =>
  [sender, NOBODY].reduce((rest, one) => rest.replaceAll(one.slice(2), ''), toHex(bytes)).length <
  KEY

/**
 * Nothing of value can be copied or thrown away. What cannot even be kept has to go back to its program: the
 * receipt of a loan, for one.
 */
async function isWorthless(
  node: string,
  type?: SuiMoveNormalizedType,
  isBack = false,
): Promise<boolean> {
  if (typeof type === 'string') return true
  if (!type || !('Struct' in type)) return false
  const { address, module, name, typeArguments } = type.Struct
  const { abilities } = (await moduleAt(node, address, module))?.structs[name]?.abilities ?? {}
  const areWorthless = await Promise.all(typeArguments.map((one) => isWorthless(node, one)))
  if (isBack && abilities?.length === 0) return true
  return (
    !!abilities?.some((one) => one !== 'Store' && one !== 'Key') && !areWorthless.includes(false)
  )
}
