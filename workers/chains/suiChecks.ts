import { bcs } from '@mysten/sui/bcs'
import { Inputs, TransactionCommands, TransactionDataBuilder } from '@mysten/sui/transactions'
import { fromBase64, SUI_TYPE_ARG, toBase64 } from '@mysten/sui/utils'
import type { Sum } from './things'

type Command = TransactionDataBuilder['commands'][number]
type Argument = Extract<Command, { $kind: 'SplitCoins' }>['SplitCoins']['coin']

/** What a transaction's own commands pass on, and which of them does. */
const passedOn = ({ commands }: TransactionDataBuilder) =>
  commands.flatMap(({ TransferObjects, MergeCoins }, index) =>
    (TransferObjects?.objects ?? MergeCoins?.sources ?? []).map((one): [number, Argument] => [
      index,
      one,
    ]),
  )

/** The same, which fails unless this coin is of the kind and holds as much: that is split off and put back. */
function ensure(
  transaction: string,
  [index, coin]: [number, Argument],
  { token = SUI_TYPE_ARG, units }: Sum,
): string {
  const builder = TransactionDataBuilder.fromBytes(fromBase64(transaction))
  const given = builder.commands[index]
  const amount = { $kind: 'Input', Input: builder.inputs.length, type: 'pure' } as const
  builder.inputs.push(Inputs.Pure(bcs.u64().serialize(units)))
  const call = (name: string, other: Argument) =>
    TransactionCommands.MoveCall({
      target: `0x2::coin::${name}`,
      typeArguments: [token],
      arguments: [coin, other],
    }) as Command
  const split = { $kind: 'Result', Result: index } as const
  if (given) builder.replaceCommand(index, [call('split', amount), call('join', split), given])
  return toBase64(builder.build())
}

/**
 * A page's transaction that fails unless it brings what is shown: a program can tell a trial from the chain, and
 * there keep the price for nothing. Null where something does not pass through the page's own commands.
 */
export async function withLeast(
  transaction: string,
  gets: Sum[],
  /** Of each thing that is passed on, whether the wallet gets it and had nothing of it before. */
  areNew: boolean[],
  works: (transaction: string) => Promise<boolean>,
): Promise<string | null> {
  const { sender, gasData } = TransactionDataBuilder.fromBytes(fromBase64(transaction))
  // Who else pays for it has agreed to these very words.
  if (gasData.owner !== sender) return null
  let held = transaction
  for (const sum of gets) {
    const places = passedOn(TransactionDataBuilder.fromBytes(fromBase64(held)))
    let next: string | undefined
    for (const place of places.filter((_, index) => areNew[index])) {
      const changed = ensure(held, place, sum)
      if (!(await works(changed))) continue
      next = changed
      break
    }
    if (!next) return null
    held = next
  }
  return held
}
