import type { ChainFamily } from '../../src/chains/chainTable'
import { isAddress } from '../../src/chains/isAddress'
import type { Signer } from '../signer'

/** The address that somebody typed, without blanks around it; fails for a mistyped one. */
export function checkedAddress(family: ChainFamily, typed: string): string {
  if (!isAddress(family, typed)) throw new Error('收款地址有误,请核对每个字符')
  return typed.trim()
}

/** Who pays: the wallet's address of a family, unless its owner has `chosen` another one. */
export function ownAddress({ addresses }: Signer, family: string, chosen = addresses[family]) {
  if (!chosen) throw new Error('该网络尚未派生地址')
  return chosen
}
