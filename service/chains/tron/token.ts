import {
  decodeFunctionData,
  encodeErrorResult,
  encodeFunctionResult,
  erc20Abi,
  type Hex,
  maxUint256,
  parseAbi,
} from 'viem'
import type { Database } from '../../db'
import { chainMoney } from '../catalogue'
import type { Ledger, Leg } from '../ledger'
import { tronAddress } from './address'
import { bridgeAddress, tokenCallOf } from './bridge'

const ZERO = tronAddress(new Uint8Array(20))

export type TokenCall = {
  output: Hex
  energy: bigint
  reverted?: boolean
  legs: Leg[]
  /** Saves the changes of the call. */
  apply(): void
}

/** The token contracts of this chain, which implement the TRC-20 standard. */
export function tokenContracts(db: Database, ledger: Ledger) {
  db.exec(`create table if not exists trx_allowances (
    token text not null, owner text not null, spender text not null, units text not null,
    primary key (token, owner, spender)
  ) without rowid`)

  function allowance(token: string, owner: string, spender: string): bigint {
    const row = db.row<{ units: string }>`select units from trx_allowances
      where token = ${token} and owner = ${owner} and spender = ${spender}`
    return BigInt(row?.units ?? 0)
  }

  function allow(token: string, owner: string, spender: string, units: bigint) {
    db.run`insert or replace into trx_allowances values
      (${token}, ${owner}, ${spender}, ${String(units)})`
  }

  const answer = (output: Hex): TokenCall => ({
    output,
    energy: 900n,
    legs: [],
    apply: () => undefined,
  })
  const revert = (reason: string): TokenCall => ({
    ...answer(encodeErrorResult({ abi: parseAbi(['error Error(string)']), args: [reason] })),
    energy: 4000n,
    reverted: true,
  })

  function move(
    token: string,
    [from, to, units]: [string, string, bigint],
    afterwards = () => {},
  ): TokenCall {
    if (to === ZERO) return revert('transfer to the zero address')
    if (ledger.units('TRX', from, token) < units) return revert('transfer amount exceeds balance')
    return {
      output: encodeFunctionResult({ abi: erc20Abi, functionName: 'transfer', result: true }),
      // The first tokens of an address need new storage.
      energy: ledger.units('TRX', to, token) > 0n ? 65_000n : 130_000n,
      legs: [{ from, to, token, units }],
      apply() {
        ledger.add('TRX', from, token, -units)
        ledger.add('TRX', to, token, units)
        afterwards()
      },
    }
  }

  /** Runs a call without saving its changes. Returns undefined if there is no such contract. */
  return function call(token: string, caller: string, data: Hex): TokenCall | undefined {
    if (token === bridgeAddress) {
      const tokenCall = tokenCallOf(caller, data)
      return call(tokenCall.token, bridgeAddress, tokenCall.data)
    }
    const known = chainMoney.TRX?.tokens.find(({ address }) => address === token)
    if (!known) return undefined
    const abi = erc20Abi
    let asked: ReturnType<typeof decodeFunctionData<typeof abi>>
    try {
      asked = decodeFunctionData({ abi, data })
    } catch {
      return revert('no such function')
    }
    const { functionName, args } = asked
    const viewResult = (result: unknown) =>
      answer(encodeFunctionResult({ abi, functionName, result } as never))
    switch (functionName) {
      case 'name':
        return viewResult('Tether USD')
      case 'symbol':
        return viewResult(known.symbol)
      case 'decimals':
        return viewResult(known.decimals)
      case 'totalSupply':
        return viewResult(ledger.total('TRX', token))
      case 'balanceOf':
        return viewResult(ledger.units('TRX', tronAddress(args[0]), token))
      case 'allowance':
        return viewResult(allowance(token, tronAddress(args[0]), tronAddress(args[1])))
      case 'approve': {
        const [spender, units] = [tronAddress(args[0]), args[1]]
        return {
          output: encodeFunctionResult({ abi, functionName, result: true }),
          energy: 25_000n,
          legs: [{ from: caller, to: spender, token, units, approval: true }],
          apply: () => allow(token, caller, spender, units),
        }
      }
      case 'transfer':
        return move(token, [caller, tronAddress(args[0]), args[1]])
      case 'transferFrom': {
        const [from, to, units] = [tronAddress(args[0]), tronAddress(args[1]), args[2]]
        const allowed = allowance(token, from, caller)
        if (allowed < units) return revert('transfer amount exceeds allowance')
        return move(token, [from, to, units], () => {
          if (allowed !== maxUint256) allow(token, from, caller, allowed - units)
        })
      }
      default:
        return revert('no such function')
    }
  }
}
