import { getRandomValues } from 'expo-crypto'
import { MAY_DO_MORE, UNKNOWN_RESULT } from '../../../workers/chains/simulationResult'
import { signMpc } from '../../account/keys/bridge'
import { fromBaseUnits } from '../../format/amounts'
import { exchangeVault } from '../../platform/settings'
import { withGasPaid } from '../../wallet/authorizeGas'
import { evmRpcCall } from '../../wallet/evmRpc'
import { callContract } from '../../wallet/fees/callContract'
import { estimateFee } from '../../wallet/fees/estimateFee'
import { type FeeHelp, feeHelp, promisedRequest } from '../../wallet/fees/feeHelp'
import { padUint } from '../../wallet/padUint'
import { followUp } from '../../wallet/send/followUp'
import { ensureAllowance } from '../swap/allowance'
import { parseUnits } from '../swap/engine'
import { type OsdexAuthContext, osdexEnsureToken, signerOf } from './login'
import { osdexConfig } from './markets'
import { OSDEX_CHAIN, OSDEX_CHAIN_ID, req } from './request'

/** The token that the exchange accepts as margin. */
const USDC = '0xaf88d065e77c8cc2239327c5edb3a432268e5831'
const USDC_DECIMALS = 6

/** Fails if the exchange names another token, other decimals or another vault than the build. */
async function ensureKnown(): Promise<void> {
  const { vault, usdc, usdcDecimals } = await osdexConfig()
  const isKnown =
    !!exchangeVault &&
    vault?.toLowerCase() === exchangeVault.toLowerCase() &&
    usdc?.toLowerCase() === USDC &&
    Number(usdcDecimals) === USDC_DECIMALS
  if (!isKnown) throw new Error('暂时无法获取合约信息,请稍后再试')
}

const SUBMIT_MS = 30_000
const WITHDRAWAL_SECONDS = 3600
const CLOCK_MS = 4000

/** An approval and a deposit cost as much as this number of token transfers. */
const TRANSFERS = 4

/** Returns who pays the network fees of a deposit. Wallets without ETH need help. */
export async function depositFeeHelp(): Promise<FeeHelp> {
  const transfer = await estimateFee(OSDEX_CHAIN, false, { contract: USDC })
  return feeHelp(OSDEX_CHAIN, (transfer?.amount ?? 0) * TRANSFERS)
}

/** Encodes a call of the vault's `deposit(uint256)`. `amount` counts base units. */
export const encodeDeposit = (amount: bigint | string) => `0xb6b55f25${padUint(amount)}`

type DepositReport = {
  /** Translates the reported texts. */
  t: (text: string) => string
  onStatus?: (text: string) => void
  /** The payer of the network fees that the user was shown. */
  help?: FeeHelp
}

/** Moves USDC from the wallet into the exchange's vault. `amount` is decimal text in whole USDC. */
export async function osdexDeposit(
  ctx: OsdexAuthContext,
  amount: string,
  { t, onStatus, help }: DepositReport,
): Promise<{ txHash: string }> {
  const report = (text: string) => onStatus?.(t(text))
  await ensureKnown()
  const units = BigInt(parseUnits(amount, USDC_DECIMALS))
  if (units <= 0n) throw new Error('请输入有效金额')

  const data = encodeDeposit(units)
  const free = promisedRequest(help)
  const payer = { fromAddress: ctx.address, walletId: ctx.wallet.id }
  const result = await withGasPaid(free && { ...free, ...payer, biz: 'dapp' }, async (fee) => {
    const call = {
      chain: OSDEX_CHAIN,
      to: exchangeVault,
      data,
      value: '0',
      order: `${exchangeVault} ${data}`,
      terms: {
        pays: [{ token: USDC, units: String(units) }],
        risks: [UNKNOWN_RESULT, MAY_DO_MORE], // the app built this call itself
      },
      from: ctx.address,
      fee,
      ...signerOf(ctx),
    }
    const allowance = { token: USDC, spender: exchangeVault, needed: units, fee }
    if (!(await ensureAllowance(allowance, call, report))) report('请确认充值(Face ID)…')
    return callContract(call)
  })
  const [from, to] = [ctx.address, exchangeVault]
  followUp({ chain: OSDEX_CHAIN, hash: result.txHash, symbol: 'USDC', amount, from, to })
  return result
}

/**
 * Moves USDC back to the wallet. It costs no network fee: the wallet signs what the exchange then
 * sends to the chain. `amount` is decimal text in whole USDC.
 */
export async function osdexWithdraw(
  ctx: OsdexAuthContext,
  amount: string,
  /** Called before the request is sent. After that, a lost response may hide a success. */
  onSubmit?: () => void,
): Promise<unknown> {
  await osdexEnsureToken(ctx)
  await ensureKnown()
  const units = parseUnits(amount, USDC_DECIMALS)
  if (units === '0') throw new Error('请输入有效金额')

  const nonce = randomWord().toString()
  const deadline = String((await chainSeconds()) + WITHDRAWAL_SECONDS)
  const typedData = withdrawalData({ user: ctx.address, amount: units, nonce, deadline })
  const { signature } = await signMpc().call('signTypedData', {
    typedData: JSON.stringify(typedData),
    ...signerOf(ctx),
  })
  await osdexEnsureToken(ctx) // another wallet may have logged in during the signature
  onSubmit?.()
  return req('POST', '/withdraw-submit', {
    auth: true,
    body: {
      amount: Number(fromBaseUnits(BigInt(units), USDC_DECIMALS)),
      nonce,
      deadline,
      userSig: signature,
    },
    timeoutMs: SUBMIT_MS,
  })
}

/** The vault uses the chain's clock. On a phone that is hours behind, every withdrawal would have expired. */
const chainSeconds = () =>
  evmRpcCall(OSDEX_CHAIN, 'eth_getBlockByNumber', ['latest', false], CLOCK_MS)
    .then((block) => Number(Object(block).timestamp) || Promise.reject())
    .catch(() => Math.floor(Date.now() / 1000))

function randomWord(): bigint {
  const bytes = getRandomValues(new Uint8Array(32))
  return bytes.reduce((word, byte) => (word << 8n) | BigInt(byte), 0n)
}

type Withdrawal = { user: string; amount: string; nonce: string; deadline: string }

/** The EIP-712 request that the vault's contract checks. */
const withdrawalData = (message: Withdrawal) => ({
  types: {
    EIP712Domain: [
      { name: 'name', type: 'string' },
      { name: 'version', type: 'string' },
      { name: 'chainId', type: 'uint256' },
      { name: 'verifyingContract', type: 'address' },
    ],
    Withdraw: [
      { name: 'user', type: 'address' },
      { name: 'amount', type: 'uint256' },
      { name: 'nonce', type: 'uint256' },
      { name: 'deadline', type: 'uint256' },
    ],
  },
  primaryType: 'Withdraw',
  domain: {
    name: 'OstrivaneVault',
    version: '1',
    chainId: OSDEX_CHAIN_ID,
    verifyingContract: exchangeVault,
  },
  message,
})

/** Finds a withdrawal that the exchange hasn't sent yet. */
export const osdexWithdrawCancel = (nonce: string) =>
  req<unknown>('POST', '/withdraw-cancel', { auth: true, body: { nonce } })

export const osdexWithdrawContext = (key: string) =>
  req<unknown>('GET', `/withdraw-context/${encodeURIComponent(key)}`)
