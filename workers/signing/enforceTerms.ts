import type { Job } from '../chains/job'
import type { SimulationResult } from '../chains/simulationResult'
import { isWithinTerms, type Terms, termsChangedError } from '../chains/terms'
import type { Signer } from '../signer'

/**
 * Returns a job whose signer refuses transactions that exceed the terms. `addDetails` adds what the
 * sheet needs to show the new result.
 */
export function enforceTerms(
  job: Job,
  terms: Terms,
  simulate: () => Promise<SimulationResult>,
  addDetails = async (simulation: SimulationResult) => simulation,
): Job {
  const check = simulate().then(async (simulation) => {
    if (!isWithinTerms(terms, simulation)) throw termsChangedError(await addDetails(simulation))
  })
  check.catch(() => {}) // the signer reports it
  return { ...job, signer: withCheck(job.signer, () => check) }
}

/** Returns a signer that waits for a check before each signature. */
export function withCheck(signer: Signer, check: () => void | Promise<void>): Signer {
  const checked =
    <Args extends unknown[], Result>(sign: (...args: Args) => Promise<Result>) =>
    async (...args: Args) => {
      await check()
      return sign(...args)
    }
  return {
    addresses: signer.addresses,
    publicKey: (family, address) => signer.publicKey(family, address),
    ecdsa: checked((...args: Parameters<Signer['ecdsa']>) => signer.ecdsa(...args)),
    schnorr: checked((...args: Parameters<Signer['schnorr']>) => signer.schnorr(...args)),
    eddsa: checked((...args: Parameters<Signer['eddsa']>) => signer.eddsa(...args)),
  }
}
