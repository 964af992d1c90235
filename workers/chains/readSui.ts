import { bcs } from '@mysten/sui/bcs'
import { Transaction, type TransactionDataBuilder } from '@mysten/sui/transactions'
import { fromBase64, normalizeStructTag, SUI_TYPE_ARG } from '@mysten/sui/utils'
import { GIVES_OBJECTS, GIVES_WALLET, type SimulationResult, TAKES_MORE } from './simulationResult'
import { clientOf, objectDigest } from './suiObjects'

type Command = TransactionDataBuilder['commands'][number]
type Argument = Extract<Command, { $kind: 'SplitCoins' }>['SplitCoins']['coin']
type Call = Extract<Command, { $kind: 'MoveCall' }>['MoveCall']

const SUI = normalizeStructTag(SUI_TYPE_ARG)
/** In MIST. Network fees are always lower. */
const MAX_FEE = 100_000_000n
/** Objects that store additional signers of an address. */
const SIGNERS = /^0x0*2::address_alias::/

/**
 * A value that a command uses. Without `units` it is an object that is used as a whole. `holder`
 * owns a value that isn't the wallet's, and gets the coins that are merged into it. An empty
 * `holder` means that it is shared.
 */
type Value = { coin?: string; units?: bigint; holder?: string }

const COIN = bcs.struct('Coin', { id: bcs.Address, balance: bcs.u64() })

function coinIn(object: Uint8Array): Value {
  const { type, contents = [] } = bcs.Object.parse(object).data.Move ?? {}
  const coin = type?.GasCoin ? SUI : type?.Coin
  if (!coin) return {}
  const { balance } = COIN.parse(Uint8Array.from(contents))
  return { coin: normalizeStructTag(coin), units: BigInt(balance) }
}

/** Shortens the name of a system call, such as "2::coin::split". */
const nameOf = (call: Call) => `${Number(call.package)}::${call.module}::${call.function}`

/** Loads the current versions of the objects that a transaction uses. */
export async function objectsIn(node: string, transaction: string) {
  const { inputs } = Transaction.from(transaction).getData()
  const objectIds = inputs.flatMap(({ Object: object }) => {
    const { objectId } = object?.ImmOrOwnedObject ?? object?.SharedObject ?? {}
    return objectId ?? []
  })
  const client = await clientOf(node)
  const { objects } = await client.getObjects({ objectIds, include: { objectBcs: true } })
  return objects.flatMap((object) => (object instanceof Error ? [] : object))
}
export type LoadedObjects = Awaited<ReturnType<typeof objectsIn>>

/**
 * Decodes what a transaction gives away. Payments and native staking are decoded completely. Any
 * other program can do things that a simulation doesn't show, so the user has to trust the site.
 */
export function readSui(
  objects: LoadedObjects,
  sender: string,
  transaction: string,
): SimulationResult {
  const { inputs, commands, gasData } = Transaction.from(transaction).getData()
  // Identify coins by the digest in the transaction: a node could return another coin under the
  // same ID.
  const coins = new Map(
    objects.flatMap(({ objectBcs: bytes }) =>
      bytes ? [[objectDigest(bytes), coinIn(bytes)] as const] : [],
    ),
  )

  const losses = new Map<string, bigint>()
  const recipients = new Set<string>()
  const risks = new Set<string>()

  const payer = gasData.owner ?? ''
  const gas: Value = payer === sender ? { coin: SUI } : { units: 0n, holder: payer }
  const inputValues = inputs.map((input): Value => {
    const { Pure: pure, FundsWithdrawal: funds, Object: object } = input
    if (pure) return { units: 0n }
    if (funds) {
      const units = BigInt(funds.reservation.MaxAmountU64)
      return { coin: normalizeStructTag(funds.typeArg.Balance), units }
    }
    const owned = object?.ImmOrOwnedObject
    return owned ? { ...coins.get(owned.digest) } : { holder: '' }
  })
  const results: Value[][] = commands.map(() => [])

  /**
   * Returns the same object each time, because other coins may be merged into it. New objects of a
   * program never belonged to the wallet.
   */
  function resultOf(command: number, index = 0): Value {
    const commandResults = results[command] ?? []
    const value = commandResults[index] ?? { units: 0n }
    commandResults[index] = value
    return value
  }
  function valueAt(argument: Argument): Value {
    if (argument.$kind === 'GasCoin') return gas
    if (argument.$kind === 'Input') return inputValues[argument.Input] ?? {}
    return argument.$kind === 'Result'
      ? resultOf(argument.Result)
      : resultOf(...argument.NestedResult)
  }
  function bytesAt(argument: Argument | undefined) {
    const pure = argument?.$kind === 'Input' ? inputs[argument.Input]?.Pure : undefined
    return pure && fromBase64(pure.bytes)
  }
  function addressAt(argument: Argument | undefined) {
    const bytes = bytesAt(argument)
    return bytes && bcs.Address.parse(bytes)
  }

  function split(source: Value, amount: Argument): Value {
    if (!source.coin) return { units: source.units }
    const bytes = bytesAt(amount)
    // An amount that a program calculates is unknown.
    if (!bytes) return { coin: source.coin }
    const units = BigInt(bcs.u64().parse(bytes))
    if (source.units !== undefined) source.units -= units
    return { coin: source.coin, units }
  }
  function join(target: Value, source: Value) {
    target.coin ??= source.coin
    const isWhole = target.units === undefined || source.units === undefined
    target.units = isWhole ? undefined : (target.units ?? 0n) + (source.units ?? 0n)
  }
  function take(value: Value, risk: string) {
    if (value.units === undefined) risks.add(risk)
    else if (value.coin) losses.set(value.coin, (losses.get(value.coin) ?? 0n) + value.units)
    if (value.units) value.units = 0n // so that it counts only once
  }
  function give(value: Value, holder: string | undefined) {
    if (holder === sender) return
    if (holder) recipients.add(holder)
    take(value, GIVES_OBJECTS)
  }
  function runProgram(programArguments: Argument[]) {
    risks.add(TAKES_MORE)
    for (const argument of programArguments) {
      // The program may return most of a whole coin, or only read it.
      const isWhole = argument.$kind === 'Input' && inputs[argument.Input]?.Object
      if (!isWhole) take(valueAt(argument), TAKES_MORE)
    }
  }

  commands.forEach((command, index) => {
    switch (command.$kind) {
      case 'SplitCoins': {
        const { coin, amounts } = command.SplitCoins
        results[index] = amounts.map((amount) => split(valueAt(coin), amount))
        break
      }
      case 'MergeCoins': {
        const target = valueAt(command.MergeCoins.destination)
        for (const source of command.MergeCoins.sources.map(valueAt)) {
          if (target.holder === undefined) join(target, source)
          else give(source, target.holder)
        }
        break
      }
      case 'TransferObjects': {
        const { objects, address } = command.TransferObjects
        for (const object of objects) give(valueAt(object), addressAt(address))
        break
      }
      case 'MoveCall': {
        const call = command.MoveCall
        const [first = {}, second = {}] = call.arguments.map(valueAt)
        switch (nameOf(call)) {
          case '2::coin::redeem_funds':
            results[index] = [first]
            break
          case '2::coin::send_funds':
            give(first, addressAt(call.arguments[1]))
            break
          case '3::sui_system::request_add_stake':
            take(second, TAKES_MORE)
            break
          case '2::coin::zero':
          case '2::coin::destroy_zero':
          case '3::sui_system::request_withdraw_stake': // pays the sender
            break
          default:
            runProgram(call.arguments)
        }
        break
      }
      case 'MakeMoveVec':
        runProgram(command.MakeMoveVec.elements)
        break
      default:
        runProgram([])
    }
  })

  // A program could fill the chain's storage up to the gas budget and get the refund for it.
  const budget = payer === sender ? BigInt(gasData.budget ?? 0) : 0n
  if (budget > MAX_FEE) losses.set(SUI, (losses.get(SUI) ?? 0n) + budget)
  const calls = commands.map(({ MoveCall: call }) =>
    call ? `${call.package}::${call.module}::` : '',
  )
  const types = objects.map(({ type }) => type)
  if ([...types, ...calls].some((name) => SIGNERS.test(name))) risks.add(GIVES_WALLET)
  const changes = [...losses]
    .filter(([, units]) => units > 0n)
    .map(([coin, units]) => ({ token: coin === SUI ? undefined : coin, units: String(-units) }))
  return { changes, recipients: [...recipients], risks: [...risks] }
}
