import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { openDatabase } from './db'

test('only plain values reach the driver, which others would end or lead astray', () => {
  const folder = mkdtempSync(join(tmpdir(), 'db-'))
  const db = openDatabase(folder)
  const two = db.prepare('select ? as a, ? as b')
  expect(two.get('x', null)).toEqual({ a: 'x', b: null })
  expect(db.prepare('select :a as a').all({ a: 1.5 })).toEqual([{ a: 1.5 }])
  for (const values of [[true, 1], [['x', 'y']], ['x', ['y']], [{}], ['a\0b', 1], [1, Infinity]]) {
    expect(() => two.get(...values)).toThrow('请求参数有误')
    expect(() => two.all(...values)).toThrow('请求参数有误')
    expect(() => two.run(...values)).toThrow('请求参数有误')
  }
  expect(() => db.prepare('select :a as a').all({ a: true })).toThrow('请求参数有误')
  db.close()
  rmSync(folder, { recursive: true })
})
