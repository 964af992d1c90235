import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import Driver from 'libsql'
import { withMigrations } from './migrations'

type Value = string | number | Uint8Array | null
type Values = (Value | { [name: string]: Value })[]
type Fields = { [column: string]: Value | undefined }
type Written = [sql: TemplateStringsArray, ...values: Value[]]

/**
 * The driver with the types of what it may get; what is missing has to be said as null. Statements are
 * written with their values in place, which are bound and never become a part of the SQL:
 * db.row<{ id: number }>`select id from users where email = ${email}`. For SQL that is put together
 * there is `prepare`.
 */
export type Database = Omit<Driver.Database, 'prepare'> & {
  prepare(sql: string): Driver.Statement<Values>
  row<Row>(...written: Written): Row | undefined
  rows<Row>(...written: Written): Row[]
  /** A row that is there in any case, such as a new one. */
  one<Row>(...written: Written): Row
  /** The only column of such a row, as in `select count(*)`. */
  value<Column>(...written: Written): Column
  values<Column>(...written: Written): Column[]
  run(...written: Written): Driver.RunResult
  /** A new row, as it is then: what is undefined gets its default. */
  insert<Row>(table: string, fields: Fields): Row
  /** Changes the rows where these columns have these values: what is undefined stays. */
  update(table: string, change: Fields, where: Record<string, Value>): void
}

export function openDatabase(dataDir: string): Database {
  mkdirSync(dataDir, { recursive: true, mode: 0o700 })
  const lock = lockFolder(dataDir)
  const db = new Driver(join(dataDir, 'service.db'))
  const close = db.close.bind(db)
  db.close = () => {
    lock.close()
    return close()
  }
  db.exec('pragma journal_mode = wal; pragma synchronous = normal; pragma foreign_keys = on')
  // Deleted key shares must not stay readable in the file, nor copies of them in others.
  db.exec('pragma secure_delete = on; pragma temp_store = memory')
  return withMigrations(withNestedTransactions(asDatabase(db)))
}

/**
 * Two services on one folder would each keep chains of their own: the second one fails with SQLITE_BUSY.
 * The lock ends with its process, however that ends.
 */
function lockFolder(dataDir: string) {
  const lock = new Driver(join(dataDir, 'in-use.db'))
  lock.exec('begin exclusive')
  return lock
}

/**
 * A transaction inside another is a part of it: undone alone when it fails, kept only with the whole. What
 * fails on a full disk was undone already.
 */
function withNestedTransactions(db: Database): Database {
  db.transaction = ((work: (...values: unknown[]) => unknown) =>
    (...values: unknown[]) => {
      const [begin, keep, undo] = db.inTransaction
        ? ['savepoint part', 'release part', 'rollback to part; release part']
        : ['begin', 'commit', 'rollback']
      db.exec(begin)
      try {
        const result = work(...values)
        db.exec(keep)
        return result
      } catch (error) {
        if (db.inTransaction) db.exec(undo)
        throw error
      }
    }) as typeof db.transaction
  return db
}

function isPlainValue(value: unknown) {
  if (typeof value === 'string') return !value.includes('\0') // the driver would cut it there
  return value === null || Number.isFinite(value) || value instanceof Uint8Array
}

/**
 * The driver ends the process on a boolean, and spreads a list over the placeholders that follow:
 * a value of a wrong form could speak for another one. Such a value is refused here.
 */
function checkValues(values: unknown[], named: boolean) {
  const [only] = values
  const plain =
    named && values.length === 1 && only !== null && typeof only === 'object'
      ? Object.values(only)
      : values
  if (!plain.every(isPlainValue))
    throw new TypeError('A value of a wrong form was to reach the database')
}

/**
 * Only plain values go in, and rows come out without the measurements that the driver adds. What was
 * compiled once is kept: that takes longer than most statements themselves.
 */
function withPlainValues(db: Driver.Database): Database {
  const prepare = db.prepare.bind(db)
  const compiled = new Map<string, Driver.Statement>()
  db.prepare = ((sql: string) => {
    const known = compiled.get(sql)
    if (known) return known
    const statement = prepare(sql)
    const { reader } = statement
    const named = /[:@$][a-z]/i.test(sql)
    // `all` reads through `iterate`.
    for (const name of ['run', 'get', 'iterate'] as const) {
      const ask = statement[name].bind(statement) as (...values: unknown[]) => unknown
      statement[name] = ((...values: unknown[]) => {
        checkValues(values, named)
        // Its other rows would wait, and no transaction could end.
        if (name === 'run' && reader) throw new TypeError(`run() for rows: ${sql}`)
        const answer = ask(...values)
        if (name === 'get' && answer) delete (answer as { _metadata?: unknown })._metadata
        return answer
      }) as never
    }
    compiled.set(sql, statement)
    return statement
  }) as typeof db.prepare
  return db as Database
}

/** Adds the statements that have their values in place. */
function withStatements(db: Database): Database {
  const asking =
    (how: 'get' | 'all' | 'run') =>
    (...[sql, ...values]: Written) =>
      db.prepare(sql.join('?'))[how](...values)
  const row = asking('get')
  const rows = asking('all') as Database['rows']
  const columnOf = (found: unknown) => Object.values(found as object)[0]
  const statements = {
    row,
    rows,
    one: row,
    value: (...written: Written) => columnOf(row(...written)),
    values: (...written: Written) => rows(...written).map(columnOf),
    run: asking('run'),
    insert(table: string, fields: Fields) {
      const [names, values] = given(fields)
      const sql = `insert into ${table} (${names}) values (${names.map(() => '?')}) returning *`
      return db.prepare(sql).get(...values)
    },
    update(table: string, change: Fields, where: Record<string, Value>) {
      const [names, values] = given(change)
      const changes = names.map((name) => `${name} = ?`)
      const terms = Object.keys(where).map((name) => `${name} = ?`)
      const sql = `update ${table} set ${changes} where ${terms.join(' and ')}`
      db.prepare(sql).run(...values, ...Object.values(where))
    },
  }
  return Object.assign(db, statements as Database)
}

function given(fields: Fields): [names: string[], values: Value[]] {
  const names = Object.keys(fields).filter((name) => fields[name] !== undefined)
  return [names, names.map((name) => fields[name] as Value)]
}

/** The driver as the service asks it. */
export const asDatabase = (db: Driver.Database) => withStatements(withPlainValues(db))
