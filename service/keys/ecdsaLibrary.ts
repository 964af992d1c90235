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

/** Copies whose last signature came out right, so nothing in them is broken. They are quicker than new ones. */
const pool: EcdsaLibrary[] = []
/** Each keeps some megabytes. */
const MAX_KEPT = 4

/**
 * A copy of the library that no other key or signature uses meanwhile. A message that makes no sense can
 * break a copy's memory: nobody else notices, and all of it goes with the copy. So nothing in it is ever
 * freed by the garbage collector, which would end the service over a broken one.
 */
export function acquireEcdsaLibrary(): EcdsaLibrary {
  const known = pool.pop()
  if (known) return known
  const module = { exports: {} }
  load(module, createRequire(file), dirname(file), undefined)
  return module.exports as EcdsaLibrary
}

/** For whoever has ended a signature: after anything else a copy is left to itself. */
export function releaseEcdsaLibrary(library: EcdsaLibrary): void {
  if (pool.length < MAX_KEPT) pool.push(library)
}
