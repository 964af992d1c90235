import {
  encodeDeployData,
  formatUnits,
  getAddress,
  type Hex,
  keccak256,
  parseSignature,
  parseUnits,
  toHex,
  verifyTypedData,
} from 'viem'
import { privateKeyToAccount } from 'viem/accounts'
import { evmChains } from '../../chains/catalogue'
import type { Service } from '../../context'
import { ServiceError } from '../../errors'
import { contractOpener, evmWriter, firstContractOf } from '../../wallet/evmContract'
import type { Accounts } from './accounts'
import { UNIT } from './margin'
import { vaultAbi, vaultCode } from './vaultContract'

const CHAIN = 'ARBITRUM'
export const usdc = (evmChains[CHAIN]?.tokens.find(({ symbol }) => symbol === 'USDC')?.address ??
  '') as Hex

const keeper = privateKeyToAccount(keccak256(toHex('Ostrivane vault')))
export const vaultAddress = firstContractOf(keeper)

/** For each withdrawal, in millionths of a USDC as all amounts here. */
export const WITHDRAW_FEE = 1 * UNIT
const RETRY_MS = 10_000

type Withdrawal = {
  address: string
  nonce: string
  amount: number
  /** Unix seconds. */
  deadline: number
  signature: Hex
  status: 'pending' | 'paid' | 'expired'
}

/** The contract that holds the margin, and what goes in and out of it. */
export function vault(service: Service, accounts: Accounts) {
  const { db, chains } = service
  db.exec(`
    create table if not exists exchange_deposits (
      hash text primary key, address text not null, amount integer not null
    );
    create table if not exists exchange_withdrawals (
      address text not null, nonce text not null, amount integer not null,
      deadline integer not null, signature text not null, status text not null,
      primary key (address, nonce)
    );
    create index if not exists exchange_deposits_of on exchange_deposits (address);
  `)
  const client = evmWriter(service, CHAIN, keeper)
  const code = encodeDeployData({ abi: vaultAbi, bytecode: vaultCode, args: [usdc] })
  const open = contractOpener(service, keeper, code)

  /** Credits every confirmed payment into the vault, once. */
  async function credit() {
    const movements = await chains.history({ addresses: { EVM: vaultAddress }, addressList: [] })
    for (const { hash, from, to, tokenAddress, amount, status, approval } of movements) {
      const isDeposit = to === vaultAddress && tokenAddress === usdc && !approval
      if (!isDeposit || status !== 'confirmed') continue
      const units = Number(parseUnits(amount, 6))
      db.transaction(() => {
        const { changes } = db
          .prepare('insert or ignore into exchange_deposits values (?, ?, ?)')
          .run(hash, from.toLowerCase(), units)
        if (changes) accounts.book(from.toLowerCase(), units)
      })()
    }
  }
  const creditSafely = () =>
    void credit().catch((error) => console.error('Deposits could not be read', error))
  chains.onChange(({ chain, address }) => {
    if (chain === CHAIN && address === vaultAddress) creditSafely()
  })
  creditSafely() // what was confirmed while the service was stopping

  const end = ({ address, nonce }: Withdrawal, status: Withdrawal['status']) =>
    db
      .prepare('update exchange_withdrawals set status = ? where address = ? and nonce = ?')
      .run(status, address, nonce)

  async function payOut(withdrawal: Withdrawal) {
    const { amount, deadline, signature } = withdrawal
    const user = getAddress(withdrawal.address)
    const contract = { address: vaultAddress, abi: vaultAbi } as const
    const nonce = BigInt(withdrawal.nonce)
    if (await client.readContract({ ...contract, functionName: 'paid', args: [user, nonce] })) {
      end(withdrawal, 'paid')
      return
    }
    // A minute later no block takes it any more.
    if (Date.now() / 1000 > deadline + 60) {
      db.transaction(() => {
        end(withdrawal, 'expired')
        accounts.book(withdrawal.address, amount + WITHDRAW_FEE)
      })()
      return
    }
    // What traders won from the exchange itself is not in the vault yet.
    const held = await chains.holdings({ addresses: { EVM: vaultAddress }, addressList: [] })
    const inside = held.find(({ tokenAddress }) => tokenAddress === usdc)?.amount ?? '0'
    const missing = BigInt(amount) - parseUnits(inside, 6)
    if (missing > 0n) {
      const gift = { chain: CHAIN, token: 'USDC', amount: formatUnits(missing, 6) }
      await chains.fund({ ...gift, address: vaultAddress })
    }
    await chains.fund({ chain: CHAIN, address: keeper.address, amount: '0.001' })
    const { r, s, yParity } = parseSignature(signature)
    const hash = await client.writeContract({
      ...contract,
      functionName: 'withdraw',
      args: [user, BigInt(amount), nonce, BigInt(deadline), 27 + yParity, r, s],
      chain: null,
    })
    const { status } = await client.waitForTransactionReceipt({ hash, timeout: 30_000 })
    if (status === 'success') end(withdrawal, 'paid')
  }

  let isPaying = false
  let notBefore = 0
  let isClosed = false
  service.app.addHook('onClose', async () => {
    isClosed = true
  })

  return {
    open: () => open(CHAIN),

    /** Pays what users have signed for, one after the other; called again until all is paid. */
    async payPending() {
      if (isPaying || isClosed || Date.now() < notBefore) return
      const pending = db
        .prepare("select * from exchange_withdrawals where status = 'pending'")
        .all() as Withdrawal[]
      if (!pending.length) return
      isPaying = true
      try {
        await open(CHAIN)
        for (const withdrawal of pending) await payOut(withdrawal)
      } catch (error) {
        notBefore = Date.now() + RETRY_MS
        if (!isClosed) console.error('A withdrawal could not be paid yet', error)
      } finally {
        isPaying = false
      }
    },

    /** Takes a signed request: the money leaves the account now and reaches the wallet soon. */
    async request(asked: Omit<Withdrawal, 'status'>) {
      const { address, nonce, amount, deadline, signature } = asked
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

      db.transaction(() => {
        const known = db
          .prepare('select signature from exchange_withdrawals where address = ? and nonce = ?')
          .get(address, nonce) as Pick<Withdrawal, 'signature'> | undefined
        // A browser repeats a request by itself when the connection broke before the answer.
        if (known?.signature === signature) return
        if (known) throw new ServiceError(409, 'nonce used already', 'NONCE')
        if (amount + WITHDRAW_FEE > accounts.standing(address).withdrawable) {
          throw new ServiceError(400, '账户可提现金额不足', 'BALANCE')
        }
        db.prepare('insert into exchange_withdrawals values (?, ?, ?, ?, ?, ?)').run(
          address,
          nonce,
          amount,
          deadline,
          signature,
          'pending',
        )
        accounts.book(address, -amount - WITHDRAW_FEE)
      })()
    },

    /** How far a withdrawal is, or nothing when there is none. */
    progress(nonce: string) {
      const query = 'select status from exchange_withdrawals where nonce = ?'
      return (db.prepare(query).get(nonce) as Pick<Withdrawal, 'status'> | undefined)?.status
    },
  }
}
