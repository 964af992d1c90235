import { createRequire } from 'node:module'
import type { EcdsaLibrary } from '../../workers/threshold/ecdsa'

const load = createRequire(import.meta.url)
const NAME = '@silencelaboratories/dkls-wasm-ll-node'
let library: EcdsaLibrary = load(NAME)

/**
 * Runs a step of a key's making or of a signature. A message that makes no sense can break the
 * library's memory, and with it everybody's signatures: then it is loaded afresh.
 */
export function withEcdsa<Result>(step: (library: EcdsaLibrary) => Result): Result {
  try {
    return step(library)
  } catch (error) {
    if (error instanceof WebAssembly.RuntimeError) {
      delete load.cache[load.resolve(NAME)]
      library = load(NAME)
    }
    throw error
  }
}
