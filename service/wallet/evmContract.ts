import { createWalletClient, getContractAddress, type Hex, publicActions } from 'viem'
import type { PrivateKeyAccount } from 'viem/accounts'
import { wait } from '../../src/platform/durations'
import type { Service } from '../context'
import { evmTransport } from './evmReader'

/** Connects to a local EVM chain, and sends transactions from `account`. */
export const evmWriter = (service: Service, chain: string, account: PrivateKeyAccount) =>
  createWalletClient({
    account,
    transport: evmTransport(service, chain),
    pollingInterval: 300,
  }).extend(publicActions)

/** Returns the address of an account's first contract, which is the same on every chain. */
export const firstContractAddress = ({ address }: PrivateKeyAccount) =>
  getContractAddress({ from: address, nonce: 0n })

/** A few blocks. */
const DEPLOY_TIMEOUT_MS = 20_000

/** Returns a function that deploys the contract when a chain first needs it. */
export function contractDeployer(service: Service, owner: PrivateKeyAccount, code: Hex) {
  const opening = new Map<string, Promise<void>>()

  async function deploy(chain: string) {
    const client = evmWriter(service, chain, owner)
    const isThere = () => client.getCode({ address: firstContractAddress(owner) })
    if (await isThere()) return
    await service.chains.fund({ chain, address: owner.address, amount: '1' })
    const deployment = { data: code, gas: 1_500_000n, nonce: 0, chain: null }
    // Refused if it was already sent before the service crashed.
    const refusal = await client.sendTransaction(deployment).then(
      () => null,
      (error) => error,
    )
    const deadline = Date.now() + DEPLOY_TIMEOUT_MS
    while (!(await isThere())) {
      if (Date.now() > deadline)
        throw refusal ?? new Error(`Could not deploy a contract on ${chain}`)
      await wait(300)
    }
  }

  return function open(chain: string): Promise<void> {
    const started =
      opening.get(chain) ??
      deploy(chain).catch((error) => {
        opening.delete(chain)
        throw error
      })
    opening.set(chain, started)
    return started
  }
}
