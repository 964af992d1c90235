import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import Driver from 'libsql'
import { withMigrations } from './migrations'

type Value = string | number | Uint8Array | null
type Values = (Value | { [name: string]: Value })[]
type Fields = { [column: string]: Value | undefined }
type SqlTemplate = [sql: TemplateStringsArray, ...values: Value[]]

/**
 * The database driver with stricter types: missing values must be null. Template literals bind their
 * values as parameters, so they cannot change the SQL:
 *
 * db.row<{ id: number }>`select id from users where email = ${email}`
 *
 * Use `prepare` for dynamic SQL.
 */
export type Database = Omit<Driver.Database, 'prepare'> & {
  prepare(sql: string): Driver.Statement<Values>
  row<Row>(...statement: SqlTemplate): Row | undefined
  rows<Row>(...statement: SqlTemplate): Row[]
  /** Returns a row that must exist, such as a new one. */
  one<Row>(...statement: SqlTemplate): Row
  /** Returns the only column of a row that must exist, as in `select count(*)`. */
  value<Column>(...statement: SqlTemplate): Column
  values<Column>(...statement: SqlTemplate): Column[]
  run(...statement: SqlTemplate): Driver.RunResult
  /** Inserts a row and returns it. Undefined fields get their default. */
  insert<Row>(table: string, fields: Fields): Row
  /** Updates the rows that match `where`. Undefined fields stay unchanged. */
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
  // Deleted key shares must not stay readable in the database file or in temporary files.
  db.exec('pragma secure_delete = on; pragma temp_store = memory')
  return withMigrations(withNestedTransactions(asDatabase(db)))
}

/**
 * Two services with the same folder would create different chains, so the second one fails with
 * SQLITE_BUSY. The lock ends with the process, even if that crashes.
 */
function lockFolder(dataDir: string) {
  const lock = new Driver(join(dataDir, 'in-use.db'))
  lock.exec('begin exclusive')
  return lock
}

/**
 * Turns nested transactions into savepoints, which roll back alone if they fail. SQLite itself has already
 * rolled back after an error such as a full disk.
 */
function withNestedTransactions(db: Database): Database {
  db.transaction = ((action: (...values: unknown[]) => unknown) =>
    (...values: unknown[]) => {
      const [start, commit, rollback] = db.inTransaction
        ? ['savepoint part', 'release part', 'rollback to part; release part']
        : ['begin', 'commit', 'rollback']
      db.exec(start)
      try {
        const result = action(...values)
        db.exec(commit)
        return result
      } catch (error) {
        if (db.inTransaction) db.exec(rollback)
        throw error
      }
    }) as typeof db.transaction
  return db
}

function isPlainValue(value: unknown) {
  if (typeof value === 'string') return !value.includes('\0') // the driver would truncate it there
  return value === null || Number.isFinite(value) || value instanceof Uint8Array
}

/**
 * Refuses values that the driver doesn't support: booleans crash the process, and arrays would also fill
 * the placeholders after their own.
 */
function checkValues(values: unknown[], named: boolean) {
  const [only] = values
  const plain =
    named && values.length === 1 && only !== null && typeof only === 'object'
      ? Object.values(only)
      : values
  if (!plain.every(isPlainValue)) throw new TypeError('Unsupported type of a database value')
}

/**
 * Checks all values, removes the driver's metadata from rows, and caches prepared statements, because
 * preparing takes longer than running most of them.
 */
function withPlainValues(db: Driver.Database): Database {
  const prepare = db.prepare.bind(db)
  const compiled = new Map<string, Driver.Statement>()
  db.prepare = ((sql: string) => {
    const cached = compiled.get(sql)
    if (cached) return cached
    const statement = prepare(sql)
    const { reader } = statement
    const named = /[:@$][a-z]/i.test(sql)
    // `all` uses `iterate` internally.
    for (const name of ['run', 'get', 'iterate'] as const) {
      const execute = statement[name].bind(statement) as (...values: unknown[]) => unknown
      statement[name] = ((...values: unknown[]) => {
        checkValues(values, named)
        // The unread rows would prevent transactions from ending.
        if (name === 'run' && reader)
          throw new TypeError(`run() used for a query with rows: ${sql}`)
        const result = execute(...values)
        if (name === 'get' && result) delete (result as { _metadata?: unknown })._metadata
        return result
      }) as never
    }
    compiled.set(sql, statement)
    return statement
  }) as typeof db.prepare
  return db as Database
}

/** Adds the methods for template literals. */
function withStatements(db: Database): Database {
  const runStatement =
    (method: 'get' | 'all' | 'run') =>
    (...[sql, ...values]: SqlTemplate) =>
      db.prepare(sql.join('?'))[method](...values)
  const row = runStatement('get')
  const rows = runStatement('all') as Database['rows']
  const columnOf = (firstRow: unknown) => Object.values(firstRow as object)[0]
  const statements = {
    row,
    rows,
    one: row,
    value: (...statement: SqlTemplate) => columnOf(row(...statement)),
    values: (...statement: SqlTemplate) => rows(...statement).map(columnOf),
    run: runStatement('run'),
    insert(table: string, fields: Fields) {
      const [names, values] = definedFields(fields)
      const sql = `insert into ${table} (${names}) values (${names.map(() => '?')}) returning *`
      return db.prepare(sql).get(...values)
    },
    update(table: string, change: Fields, where: Record<string, Value>) {
      const [names, values] = definedFields(change)
      const changes = names.map((name) => `${name} = ?`)
      const conditions = Object.keys(where).map((name) => `${name} = ?`)
      const sql = `update ${table} set ${changes} where ${conditions.join(' and ')}`
      db.prepare(sql).run(...values, ...Object.values(where))
    },
  }
  return Object.assign(db, statements as Database)
}

function definedFields(fields: Fields): [names: string[], values: Value[]] {
  const names = Object.keys(fields).filter((name) => fields[name] !== undefined)
  return [names, names.map((name) => fields[name] as Value)]
}

/** Adds checks and methods to the driver. */
export const asDatabase = (db: Driver.Database) => withStatements(withPlainValues(db))
