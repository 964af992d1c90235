import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Statement } from 'libsql'
import { expect, test } from 'vitest'
import { openDatabase } from './db'

test('only plain values reach the driver, which others would end or lead astray', () => {
  const folder = mkdtempSync(join(tmpdir(), 'db-'))
  const db = openDatabase(folder)
  // The types forbid what is tried here.
  const two = db.prepare('select ? as a, ? as b') as Statement<unknown[]>
  expect(two.get('x', null)).toEqual({ a: 'x', b: null })
  expect(db.prepare('select :a as a').all({ a: 1.5 })).toEqual([{ a: 1.5 }])
  for (const values of [
    [true, 1],
    [['x', 'y']],
    ['x', ['y']],
    [{}],
    ['a\0b', 1],
    [1, Infinity],
    [undefined, 1],
  ]) {
    expect(() => two.get(...values)).toThrow('wrong form')
    expect(() => two.all(...values)).toThrow('wrong form')
    expect(() => two.run(...values)).toThrow('wrong form')
  }
  expect(() => db.prepare('select :a as a').all({ a: Number.NaN })).toThrow('wrong form')
  db.close()
  rmSync(folder, { recursive: true })
})
