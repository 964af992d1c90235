import { type AbiParameter, decodeAbiParameters, encodeAbiParameters, type Hex } from 'viem'

/**
 * Returns null unless encoding the values gives the same data again. Contracts read unusual offsets,
 * surplus bytes and numbers that are too large for their type in different ways.
 */
export function decodeExactly(inputs: readonly AbiParameter[], data: Hex): unknown[] | null {
  if (inputs.length === 0) return data === '0x' ? [] : null
  try {
    const values = decodeAbiParameters(inputs, data) as unknown[]
    return encodeAbiParameters(inputs, values) === data ? values : null
  } catch {
    return null
  }
}

export type Values = Record<string, unknown>

/** Returns values by name, including those in structs, or null if the inputs are unknown. */
export function namedValues(inputs: readonly AbiParameter[] | undefined, data: Hex): Values | null {
  const values = inputs && decodeExactly(inputs, data)
  if (!values) return null
  return Object.fromEntries(
    inputs.flatMap(({ name = '', ...input }, place) =>
      'components' in input && input.type === 'tuple'
        ? Object.entries(Object(values[place]))
        : [[name, values[place]]],
    ),
  )
}

/**
 * Removes the names of referring sites that some sites append to a call (ERC-8021): readable text, its
 * length and a mark. Known methods ignore it.
 */
export function withoutReferral(data: string): string {
  const [, call = '', length = ''] = /^(.*)(..)00(?:8021){8}$/.exec(data) ?? []
  const end = call.length - 2 * Number.parseInt(length, 16)
  return end > 0 && /^([2-7][\da-f])+$/.test(call.slice(end)) ? call.slice(0, end) : data
}
