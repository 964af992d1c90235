/*
 * Runs the Hermes compiler on each platform's bundle; a non-zero exit rejects the promisified call
 * and so fails the test.
 */
import { execFile } from 'node:child_process'
import { rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { test } from 'vitest'
import { scriptFile } from './NativePhone'

const compiler = promisify(execFile)
const folders: Record<string, string> = { darwin: 'osx-bin', win32: 'win64-bin' }

test.each(['android', 'ios'] as const)('Hermes compiles the %s bundle', async (os) => {
  // The system and process id keep outputs of parallel runs apart.
  const out = join(tmpdir(), `zelvian-${os}-${process.pid}.hbc`)
  const args = ['-emit-binary', '-O0', '-w', '-out', out, scriptFile(os)]
  await compiler(
    join(
      'node_modules/hermes-compiler/hermesc',
      folders[process.platform] ?? 'linux64-bin',
      'hermesc',
    ),
    args,
  )
  // Throws if the compiler wrote no file.
  rmSync(out)
})
