import { bcs } from '@mysten/sui/bcs'
import { Transaction, type TransactionDataBuilder } from '@mysten/sui/transactions'
import {
  fromBase64,
  normalizeStructTag,
  normalizeSuiAddress,
  parseStructTag,
  SUI_TYPE_ARG,
} from '@mysten/sui/utils'
import { type Foreseen, GIVES_OBJECTS, GIVES_WALLET, TAKES_MORE } from './foreseen'
import { NodeRefusedError, rpc } from './node'
import { holderOf, isOfChain, MOST_FEE, SIGNERS } from './suiTypes'

type Command = TransactionDataBuilder['commands'][number]
type Argument = Extract<Command, { $kind: 'SplitCoins' }>['SplitCoins']['coin']
type Call = Extract<Command, { $kind: 'MoveCall' }>['MoveCall']

const SUI = normalizeStructTag(SUI_TYPE_ARG)

/** An object of the wallet with all that is in it. */
type Whole = { coin?: string; id: string; type: string }

/** A call's result that nobody has paid for. It could come from a deposit that the program keeps for the wallet. */
type PaidOut = { maker: Call; place: number }

type Part = { coin: string; units: bigint } | Whole | PaidOut

/** What a command works with, as far as it is the wallet's. What it gets for its coins is not. */
type Value = Part[]

/** An object that a program gets into its hands. */
type Lent = { call: Call; type: string }

/** More than any call has. */
const MOST_RESULTS = 16

type Found = { data?: { type?: string; owner?: unknown } }

/**
 * What a transaction hands over by its own words. On this chain a program gets at nothing else that the
 * wallet holds, so it is the most that can be taken, whatever it did in a trial. Sums are told by the words
 * alone; what an object is, and whose, is known from the node.
 */
export async function readSui(
  node: string,
  sender: string,
  transaction: string,
): Promise<Foreseen> {
  const { inputs, commands, gasData } = Transaction.from(transaction).getData()
  const named = inputs.map(
    ({ Object: object }) => (object?.ImmOrOwnedObject ?? object?.SharedObject)?.objectId,
  )
  const ids = named.filter((id) => id !== undefined)
  const options = { showType: true, showOwner: true }
  const found = ids.length ? await rpc<Found[]>(node, 'sui_multiGetObjects', [ids, options]) : []
  const objects = new Map(ids.map((id, index) => [id, found[index]?.data]))

  const taken = new Map<string, bigint>()
  const recipients = new Set<string>()
  const lent: Lent[] = []
  const passedOn: (PaidOut & { call: Call })[] = []
  let givesWhole = false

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

  function split(source: Value, amount: Argument | undefined): Value {
    const bytes = bytesAt(amount)
    const whole = source.find((part) => 'id' in part)
    // How much a program names is not known before.
    if (!bytes) return [...source]
    let units = BigInt(bcs.u64().parse(bytes))
    if (whole) return whole.coin ? [{ coin: whole.coin, units }] : [whole]
    const parts: Value = source.filter((part) => 'maker' in part)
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

  function give(values: Value[], to: Argument | undefined) {
    const bytes = bytesAt(to)
    const holder = bytes && bcs.Address.parse(bytes)
    if (holder === sender) return
    const isOwn = values.flat().some((part) => !('maker' in part))
    if (holder && isOwn) recipients.add(holder)
    for (const value of values) {
      leave(value, () => {
        givesWhole = true
      })
    }
  }

  const join = (target: Value, sources: Value[]) => {
    for (const source of sources) target.push(...source.splice(0))
  }

  function run(call: Call): Value[] {
    const values = call.arguments.map(valueAt)
    const [first = [], second = []] = values
    switch (`${Number(call.package)}::${call.module}::${call.function}`) {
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
    const isPaid = values.flat().some((part) => !('id' in part) || part.coin)
    for (const value of values) {
      leave(value, ({ id, type }) => {
        // Nobody owns what cannot change.
        if (objects.get(id)?.owner !== 'Immutable') lent.push({ call, type })
      })
    }
    const places = [...Array(MOST_RESULTS).keys()]
    if (isOfChain(`${call.package}::`)) return places.map(() => [...paidOut])
    passedOn.push(...paidOut.map((part) => ({ ...part, call })))
    return isPaid ? [] : places.map((place) => [{ maker: call, place }])
  }

  for (const command of commands) {
    switch (command.$kind) {
      case 'SplitCoins': {
        const source = valueAt(command.SplitCoins.coin)
        made.push(command.SplitCoins.amounts.map((amount) => split(source, amount)))
        break
      }
      case 'MergeCoins':
        join(valueAt(command.MergeCoins.destination), command.MergeCoins.sources.map(valueAt))
        made.push([])
        break
      case 'TransferObjects':
        give(command.TransferObjects.objects.map(valueAt), command.TransferObjects.address)
        made.push([])
        break
      case 'MakeMoveVec':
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

  const areSafe = await Promise.all([
    ...lent.map((one) => isSafe(node, one)),
    ...passedOn.map((one) => staysThere(node, one)),
  ])
  return {
    changes: [...taken]
      .filter(([, units]) => units)
      .map(([coin, units]) => ({ token: coin === SUI ? undefined : coin, units: String(-units) })),
    recipients: [...recipients],
    risks: [
      ...(used.some((name) => SIGNERS.test(name)) ? [GIVES_WALLET] : []),
      ...(givesWhole ? [GIVES_OBJECTS] : []),
      ...(areSafe.includes(false) ? [TAKES_MORE] : []),
    ],
  }
}

function wholeOf(id: string, type = ''): Part {
  const [, coin] = /^0x0*2::coin::Coin<(.+)>$/.exec(type) ?? []
  return { id, type, coin: coin && normalizeStructTag(coin) }
}

/** Where a module was first published: its types go by that address. Null for one that nobody knows. */
async function originOf(node: string, call: Call): Promise<string | null> {
  const asked = [call.package, call.module]
  const module = await known<{ address: string }>(rpc(node, 'sui_getNormalizedMoveModule', asked))
  return module && normalizeSuiAddress(module.address)
}

const known = <Answer>(answer: Promise<Answer>) =>
  answer.catch((error) => {
    if (error instanceof NodeRefusedError) return null
    throw error
  })

/**
 * Whether a program has made an object itself, such as a deposit there. Of any other it could make use: to
 * see a key is enough to open what it is for.
 */
async function isSafe(node: string, { call, type }: Lent): Promise<boolean> {
  // The chain's own packages pass coins on to whoever asks.
  if (!type || isOfChain(type)) return false
  return parseStructTag(type).address === (await originOf(node, call))
}

/** Coins, or whatever else somebody could have left there. */
const VALUE = /^{"TypeParameter|"name":"(Coin|Balance)"/

/** Whether what a program pays out is no value, or gets into no other program's hands, which could keep it. */
async function staysThere(
  node: string,
  { maker, place, call }: PaidOut & { call: Call },
): Promise<boolean> {
  if (maker.package === call.package) return true
  const asked = [maker.package, maker.module, maker.function]
  const made = await known<{ return: unknown[] }>(rpc(node, 'sui_getNormalizedMoveFunction', asked))
  if (made && !VALUE.test(JSON.stringify(made.return[place] ?? null))) return true
  const [from, to] = await Promise.all([originOf(node, maker), originOf(node, call)])
  return from !== null && from === to
}
