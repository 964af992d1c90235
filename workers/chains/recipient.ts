import type { ChainFamily } from '../../src/chains/chainTable'
import { isAddress } from '../../src/chains/isAddress'

/** The address that somebody typed, without blanks around it; fails for a mistyped one. */
export function checkedAddress(family: ChainFamily, typed: string): string {
  if (!isAddress(family, typed)) throw new Error('收款地址有误,请核对每个字符')
  return typed.trim()
}
