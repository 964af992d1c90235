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

/**
 * A copy of the library for one key or one signature alone, which takes a few milliseconds. A message
 * that makes no sense can break a copy's memory: nobody else notices, and all of it goes with the copy.
 * So nothing in it is ever freed by the garbage collector, which would end the service over a broken one.
 */
export function ownEcdsaLibrary(): EcdsaLibrary {
  const module = { exports: {} }
  load(module, createRequire(file), dirname(file), undefined)
  return module.exports as EcdsaLibrary
}
