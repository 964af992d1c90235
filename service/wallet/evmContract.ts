import { createWalletClient, getContractAddress, type Hex, publicActions } from 'viem'
import type { PrivateKeyAccount } from 'viem/accounts'
import { wait } from '../../src/platform/durations'
import type { Service } from '../context'
import { evmTransport } from './evmReader'

/** Reads one of the local EVM chains, and writes to it as `account`. */
export const evmWriter = (service: Service, chain: string, account: PrivateKeyAccount) =>
  createWalletClient({
    account,
    transport: evmTransport(service, chain),
    pollingInterval: 300,
  }).extend(publicActions)

/** Where the first contract of an owner is, on every chain. */
export const firstContractAddress = ({ address }: PrivateKeyAccount) =>
  getContractAddress({ from: address, nonce: 0n })

/** Some blocks. */
const DEPLOY_TIMEOUT_MS = 20_000

/** Answers what puts the owner's first contract onto a chain when it is first needed there. */
export function contractDeployer(service: Service, owner: PrivateKeyAccount, code: Hex) {
  const opening = new Map<string, Promise<void>>()

  async function deploy(chain: string) {
    const client = evmWriter(service, chain, owner)
    const isThere = () => client.getCode({ address: firstContractAddress(owner) })
    if (await isThere()) return
    await service.chains.fund({ chain, address: owner.address, amount: '1' })
    const deployment = { data: code, gas: 1_500_000n, nonce: 0, chain: null }
    // Refused when it is on its way already, since before the service crashed.
    const refusal = await client.sendTransaction(deployment).then(
      () => null,
      (error) => error,
    )
    const deadline = Date.now() + DEPLOY_TIMEOUT_MS
    while (!(await isThere())) {
      if (Date.now() > deadline) throw refusal ?? new Error(`${chain} did not take a contract`)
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
