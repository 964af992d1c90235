import {
  encodeDeployData,
  encodeFunctionData,
  formatUnits,
  getAddress,
  type Hex,
  parseSignature,
  parseUnits,
  verifyTypedData,
} from 'viem'
import { evmChains } from '../../chains/catalogue'
import type { Service } from '../../context'
import { ServiceError } from '../../errors'
import { evmPurse } from '../../payouts/purse'
import { runPeriodically } from '../../runPeriodically'
import { contractDeployer, firstContractAddress } from '../../wallet/evmContract'
import { evmReader } from '../../wallet/evmReader'
import type { Accounts } from './accounts'
import { UNIT } from './margin'
import { vaultAbi, vaultCode } from './vaultContract'

const CHAIN = 'ARBITRUM'
export const usdc = (evmChains[CHAIN]?.tokens.find(({ symbol }) => symbol === 'USDC')?.address ??
  '') as Hex

const KEEPER = 'Ostrivane vault'
const vaultSigner = evmPurse(KEEPER)
export const vaultAddress = firstContractAddress(vaultSigner)

/** The fee of a withdrawal. All amounts in this file count millionths of a USDC. */
export const WITHDRAW_FEE = 1 * UNIT
const ROUND_MS = 1000

type Withdrawal = {
  address: string
  nonce: string
  amount: number
  /** Unix seconds. */
  deadline: number
  signature: Hex
  status: 'pending' | 'paid' | 'expired'
}

/** The contract that holds the margin, with its deposits and withdrawals. */
export function vault(service: Service, accounts: Accounts) {
  const { db, chains, payouts } = service
  db.exec(`
    create table if not exists exchange_deposits (
      hash text not null, address text not null, amount integer not null
    );
    create table if not exists exchange_withdrawals (
      address text not null, nonce text not null, amount integer not null,
      deadline integer not null, signature text not null, status text not null,
      primary key (address, nonce)
    );
    create index if not exists exchange_deposits_of on exchange_deposits (address);
    create index if not exists pending_withdrawals on exchange_withdrawals (address)
      where status = 'pending';
  `)
  const code = encodeDeployData({ abi: vaultAbi, bytecode: vaultCode, args: [usdc] })
  const open = contractDeployer(service, vaultSigner, code)

  // Credits every confirmed deposit. One transaction can contain several.
  chains.processFinished('exchange', (movements) => {
    for (const { chain, hash, from, to, tokenAddress, amount, status, approval } of movements) {
      const isDeposit = chain === CHAIN && to === vaultAddress && tokenAddress === usdc && !approval
      if (!isDeposit || status !== 'confirmed') continue
      const units = Number(parseUnits(amount, 6))
      const payer = from.toLowerCase()
      db.run`insert into exchange_deposits values (${hash}, ${payer}, ${units})`
      accounts.book(payer, units)
    }
  })

  const reasonOf = ({ address, nonce }: Pick<Withdrawal, 'address' | 'nonce'>) =>
    `exchange ${address} ${nonce}`

  function pay(withdrawal: Omit<Withdrawal, 'status'>) {
    const { address, amount, nonce, deadline, signature } = withdrawal
    const { r, s, yParity } = parseSignature(signature)
    payouts.pay({
      reason: reasonOf(withdrawal),
      purse: KEEPER,
      chain: CHAIN,
      to: vaultAddress,
      token: '',
      units: 0n,
      data: encodeFunctionData({
        abi: vaultAbi,
        functionName: 'withdraw',
        args: [
          getAddress(address),
          BigInt(amount),
          BigInt(nonce),
          BigInt(deadline),
          27 + yParity,
          r,
          s,
        ],
      }),
    })
  }

  const readPending = () =>
    db.rows<Withdrawal>`select * from exchange_withdrawals where status = 'pending'`

  /** Adds the profits of traders to the vault, since nobody else has deposited them. */
  async function fill() {
    const pending = readPending()
    if (!pending.length) return
    const held = await chains.holdings({ addresses: { EVM: vaultAddress }, addressList: [] })
    const inside = held.find(({ tokenAddress }) => tokenAddress === usdc)?.amount ?? '0'
    const requested = pending.reduce((sum, { amount }) => sum + BigInt(amount), 0n)
    const missing = requested - parseUnits(inside, 6)
    if (missing <= 0n) return
    const funding = { chain: CHAIN, token: 'USDC', amount: formatUnits(missing, 6) }
    await chains.fund({ ...funding, address: vaultAddress })
  }

  /** Asks the contract whether a withdrawal was paid, since anybody can submit the signed request. */
  const isPaid = ({ address, nonce }: Withdrawal) =>
    evmReader(service, CHAIN)?.readContract({
      address: vaultAddress,
      abi: vaultAbi,
      functionName: 'paid',
      args: [getAddress(address), BigInt(nonce)],
    })

  async function look() {
    for (const withdrawal of readPending()) {
      const { address, nonce, amount, deadline } = withdrawal
      const end = (status: Withdrawal['status']) =>
        db.update('exchange_withdrawals', { status }, { address, nonce })
      const payment = payouts.find(reasonOf(withdrawal))?.status
      // After the deadline and a minute, no block can include it.
      const isOver = payment === 'failed' || Date.now() / 1000 > deadline + 60
      if (payment === 'paid') end('paid')
      else if (isOver && (await isPaid(withdrawal))) end('paid')
      else if (isOver) {
        db.transaction(() => {
          end('expired')
          accounts.book(address, amount + WITHDRAW_FEE)
        })()
      }
    }
    await fill()
  }
  runPeriodically(service, ROUND_MS, look, 'Withdrawals wait for the next round')

  return {
    open: () => open(CHAIN),

    /** Accepts a signed withdrawal. The account is charged now, and the wallet paid soon after. */
    async request(requested: Omit<Withdrawal, 'status'>) {
      const { address, nonce, amount, deadline, signature } = requested
      const isSigned = await verifyTypedData({
        address: getAddress(address),
        domain: {
          name: 'OstrivaneVault',
          version: '1',
          chainId: evmChains[CHAIN]?.id ?? 0,
          verifyingContract: vaultAddress,
        },
        types: {
          Withdraw: [
            { name: 'user', type: 'address' },
            { name: 'amount', type: 'uint256' },
            { name: 'nonce', type: 'uint256' },
            { name: 'deadline', type: 'uint256' },
          ],
        },
        primaryType: 'Withdraw',
        message: {
          user: getAddress(address),
          amount: BigInt(amount),
          nonce: BigInt(nonce),
          deadline: BigInt(deadline),
        },
        signature,
      }).catch(() => false)
      if (!isSigned) throw new ServiceError(400, '签名校验失败,请重试', 'SIGNATURE')
      if (deadline <= Date.now() / 1000) throw new ServiceError(400, 'request expired', 'EXPIRED')

      await open(CHAIN)
      db.transaction(() => {
        const known = db.row<Withdrawal>`
          select * from exchange_withdrawals where address = ${address} and nonce = ${nonce}`
        // Browsers repeat a request if the connection breaks before the response.
        if (known?.signature === signature) return
        if (known) throw new ServiceError(409, 'nonce used already', 'NONCE')
        if (amount + WITHDRAW_FEE > accounts.standing(address).withdrawable) {
          throw new ServiceError(400, '账户可提现金额不足', 'BALANCE')
        }
        db.insert('exchange_withdrawals', { ...requested, status: 'pending' })
        pay(requested)
        accounts.book(address, -amount - WITHDRAW_FEE)
      })()
    },

    /** Returns the total of the pending withdrawals. */
    leaving: (address: string) =>
      readPending()
        .filter((withdrawal) => withdrawal.address === address)
        .reduce((sum, { amount }) => sum + amount, 0),
  }
}
