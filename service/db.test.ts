/*
 * Tests the database wrapper with real files, in a new temporary folder for each test. The
 * migration tests open their folder twice, first to create the old tables and then to declare the
 * new ones. The first database must be closed in between, because it locks the folder.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Statement } from 'libsql'
import { expect, test } from 'vitest'
import { openDatabase } from './db'

test('unsupported values never reach the driver', () => {
  const folder = mkdtempSync(join(tmpdir(), 'db-'))
  const db = openDatabase(folder)
  // The types forbid what is tried here.
  const two = db.prepare('select ? as a, ? as b') as Statement<unknown[]>
  expect(two.get('x', null)).toEqual({ a: 'x', b: null })
  // An object is allowed here because the SQL has a named parameter. Its values are checked
  // instead.
  expect(db.prepare('select :a as a').all({ a: 1.5 })).toEqual([{ a: 1.5 }])
  // Each list has one value that must be refused. The empty object fails because the SQL has no
  // named parameters, and the list of two would fill both placeholders.
  for (const values of [
    [true, 1],
    [['x', 'y']],
    ['x', ['y']],
    [{}],
    ['a\0b', 1],
    [1, Infinity],
    [undefined, 1],
  ]) {
    expect(() => two.get(...values)).toThrow('Unsupported type')
    expect(() => two.all(...values)).toThrow('Unsupported type')
    expect(() => two.run(...values)).toThrow('Unsupported type')
  }
  expect(() => db.prepare('select :a as a').all({ a: Number.NaN })).toThrow('Unsupported type')
  expect(() => db.prepare('select 1').run()).toThrow('rows')

  const text = "x' or 1 = 1"
  expect(db.row`select ${text} as a, ${2} as b`).toEqual({ a: text, b: 2 })
  // Bound as a parameter, the whole text is compared with "x", so no row matches. As part of the
  // SQL, its "or" could change the condition.
  expect(db.rows`select 1 as a where ${text} = 'x'`).toEqual([])
  expect(() => db.row`select ${[text] as never}`).toThrow('Unsupported type')
  db.close()
  rmSync(folder, { recursive: true })
})

test('a full disk causes an error and rolls back the whole transaction', () => {
  const folder = mkdtempSync(join(tmpdir(), 'db-'))
  const db = openDatabase(folder)
  // Ten pages can't hold the 1,000,000 letters written below, even at SQLite's largest page size
  // of 64 KiB.
  db.exec('create table if not exists notes (text text); pragma max_page_count = 10')
  const write = (length: number) => {
    db.prepare('insert into notes values (?)').run('x'.repeat(length))
  }
  const writeBoth = db.transaction(() => {
    write(1)
    // Runs as a savepoint in the outer transaction. The error must arrive unchanged, although
    // SQLite may have ended the transaction already.
    db.transaction(write)(1_000_000)
  })
  expect(writeBoth).toThrow('database or disk is full')
  // Shows that a new transaction can begin. Its row is the only one, so the first `write(1)` was
  // undone.
  db.transaction(write)(1)
  expect(db.prepare('select text from notes').all()).toEqual([{ text: 'x' }])
  db.close()
  rmSync(folder, { recursive: true })
})

test('only one service can use a folder', () => {
  const folder = mkdtempSync(join(tmpdir(), 'db-'))
  const first = openDatabase(folder)
  expect(() => openDatabase(folder)).toThrow(/locked/)
  // Closing the database also releases the lock, so the folder can be opened again.
  first.close()
  openDatabase(folder).close()
  rmSync(folder, { recursive: true })
})

test('tables of an earlier version are migrated and keep their rows', () => {
  const folder = mkdtempSync(join(tmpdir(), 'db-'))
  const oldDb = openDatabase(folder)
  // Bob is deleted, but his ID 7 remains the highest ever used, which the check for ID 8 below
  // relies on.
  oldDb.exec(`
    create table people (id integer primary key autoincrement, name text not null, old text not null);
    create table pets (owner integer not null references people on delete cascade);
    create index by_name on people (old);
    insert into people values (1, 'Ann', 'x'), (7, 'Bob', 'x');
    insert into pets values (1);
    delete from people where id = 7;
  `)
  oldDb.close()

  const db = openDatabase(folder)
  db.exec(`
    -- Users with and without pets.
    create table if not exists people (id integer primary key autoincrement,
      mail text not null, name text not null, size integer not null default 3, note text);
    create table if not exists pets (owner integer not null references people on delete cascade);
    create index if not exists by_name on people (name);
  `)
  // The new column `mail` has no default and is filled with an empty text, `size` gets its
  // default, and `old` is gone.
  const ann = { id: 1, mail: '', name: 'Ann', size: 3, note: null }
  expect(db.prepare('select * from people').all()).toEqual([ann])
  // Changing the table of owners must not trigger the cascade, which would delete this pet.
  expect(db.prepare('select * from pets').all()).toEqual([{ owner: 1 }])
  // IDs are never reused, and foreign keys still cascade.
  expect(
    db.prepare("insert into people (mail, name) values ('', 'Cy')").run().lastInsertRowid,
  ).toBe(8)
  db.exec('delete from people')
  expect(db.prepare('select * from pets').all()).toEqual([])
  db.close()
  rmSync(folder, { recursive: true })
})

test('rows that violate a new constraint prevent the start and are kept', () => {
  const folder = mkdtempSync(join(tmpdir(), 'db-'))
  const oldDb = openDatabase(folder)
  // The two equal names are allowed here, but conflict with the unique column below.
  oldDb.exec(`
    create table people (id integer primary key autoincrement, name text);
    insert into people (name) values ('Ann'), ('Ann')`)
  oldDb.close()

  const db = openDatabase(folder)
  expect(() =>
    db.exec(`create table if not exists people (
      id integer primary key autoincrement, name text unique)`),
  ).toThrow(/table "people".*UNIQUE/)
  // The failed change must leave the old table with both rows.
  expect(db.prepare('select * from people').all()).toHaveLength(2)
  db.close()
  rmSync(folder, { recursive: true })
})
