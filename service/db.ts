import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import Database from 'libsql'

export function openDatabase(dataDir: string) {
  mkdirSync(dataDir, { recursive: true, mode: 0o700 })
  const db = new Database(join(dataDir, 'service.db'))
  db.exec('pragma journal_mode = wal; pragma synchronous = normal; pragma foreign_keys = on')
  db.exec('pragma secure_delete = on') // deleted key shares must not stay readable in the file
  return withPlainRows(db)
}

/** The driver adds its own measurements to a single row, and rows are answered as they are. */
function withPlainRows(db: Database.Database) {
  const prepare = db.prepare.bind(db)
  db.prepare = ((sql: string) => {
    const statement = prepare(sql)
    const get = statement.get.bind(statement)
    statement.get = (...values: unknown[]) => {
      const row = get(...values) as { _metadata?: unknown } | undefined
      if (row) delete row._metadata
      return row
    }
    return statement
  }) as typeof db.prepare
  return db
}
