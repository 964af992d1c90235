/*
 * Runs the commands of a Sui transaction on coins in memory and works out which coins it creates,
 * changes and deletes, and what gas it costs. A working state is built from the gas coins and from
 * the input coins that the lookup finds; the commands then change that state in order, each able
 * to use the results of earlier ones. A command that can't run throws an Abort, which discards the
 * state, so that only the gas is charged. Nothing is stored here: the outcome is only returned.
 */
import { createHash } from 'node:crypto'
import { bcs } from '@mysten/sui/bcs'
import type { TransactionDataBuilder } from '@mysten/sui/transactions'
import { fromBase64 } from '@mysten/sui/utils'
import { type Coin, coinType, objectType } from './coins'

export const GAS_PRICE = 750n
const COMPUTATION_UNITS = 1000n
const STORAGE_PRICE = 988_000n
/** The part of the storage price that is refunded when an object is replaced. */
const REBATE = 978_120n

type Command = TransactionDataBuilder['commands'][number]
type Argument = Extract<Command, { $kind: 'SplitCoins' }>['SplitCoins']['coin']
type MoveCall = Extract<Command, { $kind: 'MoveCall' }>['MoveCall']

export type Plan = {
  sender: string
  budget: bigint
  price: bigint
  /** The first one receives the balance of the others. */
  gasCoins: Coin[]
  inputs: TransactionDataBuilder['inputs']
  commands: Command[]
}

/**
 * After a failure, `created` is empty, but `mutated` still holds the gas coin with the gas paid,
 * and `deleted` the gas coins merged into it.
 */
export type Execution = {
  /** Set if the transaction failed, and only the gas was spent. */
  error?: string
  gas: { computation: bigint; storage: bigint; rebate: bigint }
  gasCoin: Coin
  created: Coin[]
  mutated: Coin[]
  deleted: Coin[]
}

/** Thrown when a command fails. */
class Abort extends Error {}

/** Runs a transaction on copies of its coins. */
export function execute(plan: Plan, digest: string, find: (id: string) => Coin | undefined) {
  const { gasCoins, inputs, commands, price, budget } = plan
  // Inputs that are plain values or unknown objects are left out here. A command that uses one as
  // an object aborts later, in objectAt.
  const named = inputs.flatMap((input) => {
    const id = input.Object?.ImmOrOwnedObject?.objectId
    const coin = id && find(id)
    return coin ? [coin] : []
  })
  const before = [...gasCoins, ...named]
  // All written coins share one version, above that of every coin used: versions 3 and 7 give 8.
  // Needs at least one gas coin.
  const version = Math.max(...before.map((coin) => coin.version)) + 1
  // Copies the coins on each call, so that the state can be built again after a failure. Gas coins
  // of 5 and 7 become one of 12, and the second counts as deleted.
  const start = () => {
    const [first, ...others] = gasCoins as [Coin, ...Coin[]]
    const gasCoin = { ...first, balance: gasCoins.reduce((sum, { balance }) => sum + balance, 0n) }
    return {
      gasCoin,
      live: new Map(
        [gasCoin, ...named.map((coin) => ({ ...coin }))].map((coin) => [coin.id, coin]),
      ),
      deleted: [...others],
    }
  }

  const known = new Set(before.map(({ id }) => id))
  // One existing coin and two written ones at price 750 cost 750,000 + 1,976,000 - 978,120 =
  // 1,747,880. Deleted coins earn the rebate too, because `known` holds the coins from before the
  // run.
  const gasFor = (written: number) => ({
    computation: COMPUTATION_UNITS * price,
    storage: STORAGE_PRICE * BigInt(written),
    rebate: REBATE * BigInt(known.size),
  })

  let state = start()
  let error: string | undefined
  try {
    // With a balance of 1,000 and a budget of 400, commands can split off at most 600.
    state.gasCoin.balance -= budget // reserved until the gas cost is known
    runCommands(plan, digest, state)
    state.gasCoin.balance += budget
    const { computation, storage, rebate } = gasFor(state.live.size)
    // The rebate can exceed the storage cost and make the sum negative, so the computation must
    // also fit the budget by itself.
    if (computation + storage - rebate > budget || computation > budget) {
      throw new Abort('InsufficientGas')
    }
  } catch (failure) {
    if (!(failure instanceof Abort)) throw failure
    error = failure.message
    // Undoes splits, merges and new owners. The gas coins stay merged, since they pay even for a
    // failure.
    state = start()
  }

  const gas = gasFor(state.live.size)
  const due = gas.computation + gas.storage - gas.rebate
  const { balance } = state.gasCoin
  // A negative cost adds to the balance. A balance that doesn't cover the cost ends at zero, not
  // below.
  state.gasCoin.balance = balance > due ? balance - due : 0n
  const written = [...state.live.values()].map((coin) => Object.assign(coin, { version }))
  return {
    error,
    gas,
    gasCoin: state.gasCoin,
    deleted: state.deleted,
    created: written.filter(({ id }) => !known.has(id)),
    mutated: written.filter(({ id }) => known.has(id)),
  } satisfies Execution

  function runCommands(
    { sender }: Plan,
    digest: string,
    { gasCoin, live, deleted }: ReturnType<typeof start>,
  ) {
    const results: Coin[][] = []
    let count = 0
    /** New coins without an owner. None may be left at the end. */
    const unowned = new Set<Coin>()

    function valueAt(argument: Argument): Coin | undefined {
      if (argument.$kind === 'GasCoin') return gasCoin
      if (argument.$kind === 'Input')
        return live.get(inputs[argument.Input]?.Object?.ImmOrOwnedObject?.objectId ?? '')
      const [command, place] =
        argument.$kind === 'Result' ? [argument.Result, 0] : argument.NestedResult
      return results[command]?.[place]
    }
    // Results keep coins that were merged or destroyed later, so a coin only counts while the live
    // map holds this very object.
    function objectAt(argument: Argument): Coin {
      const object = valueAt(argument)
      if (!object || live.get(object.id) !== object) throw new Abort('InvalidValueUsage')
      return object
    }
    function coinAt(argument: Argument): Coin {
      const coin = objectAt(argument)
      if (coin.isPiece) throw new Abort('CommandArgumentError: TypeMismatch')
      return coin
    }
    function bytesAt(argument: Argument): Uint8Array {
      const pure = argument.$kind === 'Input' ? inputs[argument.Input]?.Pure : undefined
      if (!pure) throw new Abort('CommandArgumentError: TypeMismatch')
      return fromBase64(pure.bytes)
    }

    // Takes the amounts one after the other: 4 and 7 from a coin of 10 leave 6 after the first,
    // and the second aborts.
    function split(source: Coin, amounts: Argument[], index: number): Coin[] {
      return amounts.map((amount) => {
        const balance = BigInt(bcs.u64().parse(bytesAt(amount)))
        if (source.balance < balance) {
          throw new Abort(`InsufficientCoinBalance in command ${index}`)
        }
        source.balance -= balance
        const id = newId(digest, count)
        // Never goes down, even when new coins are merged away, so no id is used twice in a
        // transaction.
        count += 1
        const coin = { id, version, owner: sender, type: source.type, balance }
        unowned.add(coin)
        live.set(id, coin)
        return coin
      })
    }

    function transfer(object: Coin, to: Argument) {
      object.owner = bcs.Address.parse(bytesAt(to))
      unowned.delete(object)
    }

    /** Supports the few library functions that wallets call with explicit types. */
    function call({ package: library, module, function: name, ...call }: MoveCall, index: number) {
      const [type = ''] = call.typeArguments
      const [object, value] = call.arguments
      // Compares the package as a number, because its address can be written with or without
      // leading zeros.
      const method = Number(library) === 2 ? `${module}::${name}` : ''
      const ensureType = (actualType: string) => {
        if (coinType(actualType) !== coinType(type))
          throw new Abort(`CommandArgumentError: TypeMismatch in command ${index}`)
      }
      if (method === 'coin::split' && object && value) {
        const source = coinAt(object)
        ensureType(source.type)
        return split(source, [value], index)
      }
      if (method === 'transfer::public_transfer' && object && value) {
        const given = objectAt(object)
        ensureType(objectType(given))
        transfer(given, value)
        return []
      }
      if (method === 'coin::destroy_zero' && object) {
        const coin = coinAt(object)
        if (coin.balance) throw new Abort(`ENonZero in command ${index}`)
        live.delete(coin.id)
        // A coin still without an owner was made by this transaction, so it vanishes without being
        // listed as deleted.
        if (!unowned.delete(coin)) deleted.push(coin)
        return []
      }
      throw new Abort(`${module}::${name} is not available on this chain`)
    }

    commands.forEach((command, index) => {
      const made: Coin[] = []
      // Added even for commands that return nothing, so that positions in `results` match the
      // command numbers that arguments refer to.
      results.push(made)
      switch (command.$kind) {
        case 'SplitCoins': {
          const { coin, amounts } = command.SplitCoins
          made.push(...split(coinAt(coin), amounts, index))
          break
        }
        case 'MoveCall': {
          made.push(...call(command.MoveCall, index))
          break
        }
        case 'MergeCoins': {
          const target = coinAt(command.MergeCoins.destination)
          for (const argument of command.MergeCoins.sources) {
            const source = coinAt(argument)
            // A coin merged into itself would double its balance and then disappear.
            if (source === target || source === gasCoin || source.type !== target.type) {
              throw new Abort(`CommandArgumentError in command ${index}`)
            }
            target.balance += source.balance
            live.delete(source.id)
            if (!unowned.delete(source)) deleted.push(source)
          }
          break
        }
        case 'TransferObjects': {
          const { objects, address } = command.TransferObjects
          for (const argument of objects) transfer(objectAt(argument), address)
          break
        }
        default:
          throw new Abort(`${command.$kind} is not available on this chain`)
      }
    })
    if (unowned.size) throw new Abort('UnusedValueWithoutDrop')
  }
}

const newId = (digest: string, position: number) =>
  `0x${createHash('sha256').update(`${digest} ${position}`).digest('hex')}`
