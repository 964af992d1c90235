import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import Database from 'libsql'

export function openDatabase(dataDir: string) {
  mkdirSync(dataDir, { recursive: true, mode: 0o700 })
  const db = new Database(join(dataDir, 'service.db'))
  db.exec('pragma journal_mode = wal; pragma synchronous = normal; pragma foreign_keys = on')
  db.exec('pragma secure_delete = on') // deleted key shares must not stay readable in the file
  return db
}
