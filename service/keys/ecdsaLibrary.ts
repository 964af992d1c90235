import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname } from 'node:path'
import { compileFunction } from 'node:vm'
import type { EcdsaLibrary } from '../../workers/threshold/ecdsa'

const file = createRequire(import.meta.url).resolve('@silencelaboratories/dkls-wasm-ll-node')
const load = compileFunction(
  readFileSync(file, 'utf8'),
  ['module', 'require', '__dirname', 'FinalizationRegistry'],
  { filename: file },
)

/** Idle copies whose last signature was valid. Reusing one is faster than loading a new one. */
const pool: EcdsaLibrary[] = []
/** Each copy uses some megabytes. */
const MAX_IDLE_COPIES = 4

/**
 * Returns a copy of the library for a single operation. A malformed message can corrupt a copy's memory, but
 * no other operation uses it. The finalizers are disabled, because freeing corrupted memory would crash the
 * service.
 */
export function acquireEcdsaLibrary(): EcdsaLibrary {
  const known = pool.pop()
  if (known) return known
  const module = { exports: {} }
  load(module, createRequire(file), dirname(file), undefined)
  return module.exports as EcdsaLibrary
}

/** Call it only after a valid signature. Other copies are dropped. */
export function releaseEcdsaLibrary(library: EcdsaLibrary): void {
  if (pool.length < MAX_IDLE_COPIES) pool.push(library)
}
