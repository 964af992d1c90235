import { bytesToHex, hexToBytes, utf8ToBytes } from '@noble/hashes/utils.js'
import { type Hex, keccak256, stringToHex } from 'viem'
import { z } from 'zod'
import { DAY } from '../../../src/platform/durations'
import { encodeMessage } from '../../../workers/chains/protobuf'
import { TRANSFER, TRIGGER, tronRawData } from '../../../workers/chains/tron'
import type { Service } from '../../context'
import { address, flag, list, maybe, text, whole } from '../../fields'
import { takes } from '../../requests'
import type { Ledger } from '../ledger'
import { nextBlock } from '../nextBlock'
import { accountStore, FREE_BANDWIDTH } from './accounts'
import { addressBytes, tronAddress } from './address'
import { block, blockNumber, isRecentBlock } from './blocks'
import { BANDWIDTH_PRICE, ENERGY_PRICE, execute, type Outcome, Refusal } from './execution'
import { tokenContracts } from './token'
import {
  readSigned,
  readTransaction,
  serialize,
  signerOf,
  type TronTransaction,
} from './transaction'

const CONFIRM_MS = 3000
const MAX_LIFE_MS = DAY

const visible = maybe(flag)
const byAddress = { address, visible }
const byValue = { value: address, visible }
const hex = text(1_000_000)

const callRequest = {
  owner_address: address,
  contract_address: address,
  function_selector: maybe(text()),
  parameter: maybe(hex),
  data: maybe(hex),
  call_value: maybe(whole()),
  fee_limit: maybe(whole()),
  visible,
}
type CallRequest = z.output<z.ZodObject<typeof callRequest>>

const sentFields = z.record(z.string(), z.unknown())

/** Validates the fields of an API method before running it. */
function method<Fields extends z.ZodRawShape>(
  fields: Fields,
  run: (asked: z.output<z.ZodObject<Fields>>) => unknown,
) {
  const form = z.object(fields)
  return (sent: object) => {
    const { data } = form.safeParse(sent)
    if (!data) throw new Error('invalid parameters')
    return run(data)
  }
}

/** The local Tron chain: accounts, bandwidth, energy and tokens, with the chain's HTTP API. */
export function tron({ app, db }: Pick<Service, 'app' | 'db'>, ledger: Ledger) {
  db.exec(
    'create table if not exists trx_results (txid text primary key, info text not null) without rowid',
  )
  const accounts = accountStore(db)
  const callToken = tokenContracts(db, ledger)
  const next = nextBlock(CONFIRM_MS)
  function moneyOf(owner: string) {
    const coins = ledger.units('TRX', owner)
    return { coins, withCredit: coins + ledger.feeCredits.left('TRX', owner) }
  }

  /** The same, minus the amounts of pending transactions. */
  function available(owner: string) {
    const { coins, withCredit } = moneyOf(owner)
    const promised = ledger.promised('TRX', owner).reduce((sum, { units }) => sum + units, 0n)
    return { coins: coins - promised, withCredit: withCredit - promised }
  }

  function submit(transaction: TronTransaction) {
    const { txid, owner, expiration, refBlockBytes, refBlockHash } = transaction
    if (signerOf(transaction) !== owner) {
      throw new Refusal('SIGERROR', 'Validate signature error: not the owner of the account')
    }
    if (expiration <= Date.now() || expiration > Date.now() + MAX_LIFE_MS) {
      throw new Refusal('TRANSACTION_EXPIRATION_ERROR', 'Transaction expired')
    }
    if (!isRecentBlock(ledger.seed, refBlockBytes, refBlockHash)) {
      throw new Refusal('TAPOS_ERROR', 'Tapos check error.')
    }
    if (ledger.transaction('TRX', txid)) {
      throw new Refusal('DUP_TRANSACTION_ERROR', 'Dup transaction.')
    }
    const { legs } = execute(transaction, available(owner), ledger, accounts, callToken)
    ledger.save({
      chain: 'TRX',
      hash: txid,
      status: 'pending',
      height: 0,
      legs,
      raw: bytesToHex(serialize(transaction.rawData, transaction.signatures)),
    })
    confirmSoon(txid)
  }

  const confirmSoon = (txid: string) =>
    next.soon(() => confirm(readSigned(hexToBytes(ledger.transaction('TRX', txid)?.raw ?? ''))))

  function confirm(transaction: TronTransaction) {
    const { txid, owner } = transaction
    const height = blockNumber()
    let outcome: Outcome
    try {
      outcome = execute(transaction, moneyOf(owner), ledger, accounts, callToken)
    } catch {
      ledger.settle('TRX', txid, 'failed', height) // it has become invalid since it was sent
      return
    }
    const { result, legs, fee } = outcome
    const succeeded = result === 'SUCCESS'
    const receipt = { result }
    const info = { id: txid, fee: Number(fee), receipt, ...(!succeeded && { result: 'FAILED' }) }
    ledger.atomically(() => {
      outcome.apply()
      if (succeeded) ledger.save({ chain: 'TRX', hash: txid, status: 'confirmed', height, legs })
      else ledger.settle('TRX', txid, 'failed', height)
      db.run`insert into trx_results values (${txid}, ${JSON.stringify(info)})`
    })
  }

  const hexText = (text: string) => bytesToHex(utf8ToBytes(text))

  /** Returns addresses in the format of the request. */
  const formatAddress = (address: string, visible?: boolean) =>
    visible ? address : bytesToHex(addressBytes(address))

  function describe(transaction: TronTransaction, visible = false) {
    const { kind = '', owner, to, amount, data, feeLimit } = transaction
    const owner_address = formatAddress(owner, visible)
    const value =
      kind === 'TransferContract'
        ? { owner_address, to_address: formatAddress(to, visible), amount: Number(amount) }
        : {
            owner_address,
            contract_address: formatAddress(to, visible),
            data: bytesToHex(data),
            ...(amount && { call_value: Number(amount) }),
          }
    return {
      visible,
      txID: transaction.txid,
      raw_data: {
        contract: [{ parameter: { value, type_url: transaction.typeUrl }, type: kind }],
        ref_block_bytes: bytesToHex(transaction.refBlockBytes),
        ref_block_hash: bytesToHex(transaction.refBlockHash),
        expiration: transaction.expiration,
        timestamp: transaction.timestamp,
        ...(feeLimit && { fee_limit: Number(feeLimit) }),
      },
      raw_data_hex: bytesToHex(transaction.rawData),
    }
  }

  /** Returns an unsigned transaction. */
  function build(
    contract: typeof TRANSFER,
    value: Parameters<typeof encodeMessage>[0],
    visible = false,
    feeLimit = 0,
  ) {
    const newest = block(ledger.seed, blockNumber())
    const rawData = tronRawData(newest, contract, encodeMessage(value), BigInt(feeLimit))
    return describe(readTransaction(rawData, []), visible)
  }

  function readCall(request: CallRequest) {
    const { function_selector: signature, parameter = '', data = '' } = request
    const selector = signature ? keccak256(stringToHex(signature)).slice(2, 10) : ''
    const bytes: Hex = signature ? `0x${selector}${parameter}` : `0x${data.replace(/^0x/, '')}`
    return {
      owner: tronAddress(addressBytes(request.owner_address)),
      contract: tronAddress(addressBytes(request.contract_address)),
      data: bytes,
    }
  }

  function tryCall(request: CallRequest) {
    const { owner, contract, data } = readCall(request)
    const call = callToken(contract, owner, data)
    if (!call) {
      const message = hexText('Smart contract is not exist.')
      return { result: { code: 'CONTRACT_VALIDATE_ERROR', message } }
    }
    const failed = call.reverted || Number(request.call_value ?? 0) > 0
    return {
      result: { result: true, ...(failed && { message: hexText('REVERT opcode executed') }) },
      energy_used: Number(call.energy),
      constant_result: [call.output.slice(2)],
      transaction: { ret: [failed ? { ret: 'FAILED' } : {}] },
    }
  }

  function broadcast(read: () => TronTransaction) {
    let txid: string | undefined
    try {
      const transaction = read()
      txid = transaction.txid
      submit(transaction)
      return { result: true, txid }
    } catch (error) {
      const { code, message } =
        error instanceof Refusal
          ? error
          : { code: 'OTHER_ERROR', message: 'Could not decode the transaction' }
      return { result: false, code, txid, message: hexText(message) }
    }
  }

  const methods: Record<string, (sent: object) => unknown> = {
    getnowblock: () => block(ledger.seed, blockNumber()),
    getblock: () => block(ledger.seed, blockNumber()),
    getchainparameters: () => ({
      chainParameter: [
        { key: 'getTransactionFee', value: Number(BANDWIDTH_PRICE) },
        { key: 'getEnergyFee', value: Number(ENERGY_PRICE) },
      ],
    }),
    getaccount: method(byAddress, ({ address: text, visible }) => {
      const address = tronAddress(addressBytes(text))
      const account = accounts.find(address)
      if (!account) return {}
      const balance = Number(moneyOf(address).withCredit)
      return {
        address: formatAddress(address, visible),
        ...(balance && { balance }),
        create_time: account.created_at,
      }
    }),
    getaccountresource: method(byAddress, ({ address: text }) => {
      const address = tronAddress(addressBytes(text))
      if (!accounts.find(address)) return {}
      return { freeNetUsed: Number(accounts.used(address)), freeNetLimit: Number(FREE_BANDWIDTH) }
    }),
    triggerconstantcontract: method(callRequest, tryCall),
    triggersmartcontract: method(callRequest, (request) => {
      const trial = tryCall(request)
      if ('code' in trial.result) return trial
      const { owner, contract, data } = readCall(request)
      const { call_value, fee_limit, visible } = request
      const [from, to] = [owner, contract].map(addressBytes)
      const call = { 1: from, 2: to, 3: call_value, 4: hexToBytes(data.slice(2)) }
      return { result: { result: true }, transaction: build(TRIGGER, call, visible, fee_limit) }
    }),
    createtransaction: method(
      { owner_address: address, to_address: address, amount: whole(), visible },
      ({ owner_address, to_address, amount, visible }) => {
        const [owner, to] = [owner_address, to_address].map(addressBytes)
        return build(TRANSFER, { 1: owner, 2: to, 3: amount }, visible)
      },
    ),
    broadcasttransaction: method({ raw_data_hex: hex, signature: list(hex) }, (signed) =>
      broadcast(() =>
        readTransaction(
          hexToBytes(signed.raw_data_hex),
          signed.signature.map((text) => hexToBytes(text.replace(/^0x/, ''))),
        ),
      ),
    ),
    broadcasthex: method({ transaction: hex }, ({ transaction }) =>
      broadcast(() => readSigned(hexToBytes(transaction))),
    ),
    gettransactionbyid: method(byValue, ({ value, visible }) => {
      const { raw } = ledger.transaction('TRX', value) ?? {}
      return raw ? describe(readSigned(hexToBytes(raw)), visible) : {}
    }),
    gettransactioninfobyid: method(byValue, ({ value }) => {
      const found = db.row<{ info: string }>`select info from trx_results where txid = ${value}`
      return found ? JSON.parse(found.info) : {}
    }),
  }

  for (const folder of ['wallet', 'walletsolidity']) {
    for (const [name, run] of Object.entries(methods)) {
      const path = `/chain/tron/${folder}/${name}`
      const answer = (sent: object) => {
        try {
          return run(sent)
        } catch (error) {
          return { Error: String(error) } // this API's format for malformed requests
        }
      }
      app.get(path, { schema: { querystring: sentFields } }, ({ query }) => answer(query))
      app.post(path, { schema: { body: sentFields } }, ({ body }) => answer(body))
    }
  }

  app.get('/chain/tron/v1/accounts/:address', takes({ params: { address } }), ({ params }) => {
    const { address } = params
    const account = accounts.find(address)
    const trc20 = ledger
      .held(address)
      .filter(({ chain, token, units }) => chain === 'TRX' && token && units > 0n)
      .map(({ token, units }) => ({ [token]: String(units) }))
    const balance = Number(ledger.units('TRX', address))
    const data = account ? [{ address: formatAddress(address), balance, trc20 }] : []
    return { success: true, data, meta: { at: Date.now(), page_size: data.length } }
  })

  for (const { hash } of ledger.pending('TRX')) confirmSoon(hash)

  return {
    give(_chain: string, address: string, token: string, units: bigint) {
      ledger.atomically(() => {
        if (!token) accounts.open(address)
        ledger.add('TRX', address, token, units)
      })
    },
    lent: (_chain: string, address: string) => accounts.open(address),
    height: () => blockNumber(),
    close: next.stop,
  }
}
