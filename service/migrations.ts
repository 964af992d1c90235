import Driver from 'libsql'
import type { Database } from './db'

type SchemaEntry = { id: number; type: string; name: string; sql: string }
type Column = { name: string; type: string; notnull: 0 | 1; dflt_value: string | null }

const SCHEMA_QUERY = 'select rowid as id, type, name, sql from sqlite_master where sql is not null'

const normalizeSpaces = (sql: string) => sql.replace(/\s+/g, ' ')

/** Thrown if existing rows violate a new constraint. They are kept, and the service doesn't start. */
class MigrationError extends Error {
  readonly code = 'FORBIDDEN_ROWS'
  constructor(table: string, cause: Error) {
    super(
      `Could not migrate the table "${table}", because rows of an earlier version violate a new constraint (${cause.message}). No data was lost. Keep the folder, because it contains a part of each key.`,
      { cause },
    )
  }
}

/**
 * Each part of the service creates its tables at startup. If an earlier version left a table with other
 * columns, this migrates it and keeps its rows.
 */
export function withMigrations(db: Database): Database {
  /** Contains all tables as in a new database. */
  const target = new Driver(':memory:')
  let lastId = 0
  const exec = db.exec.bind(db)

  function migrate({ type, name, sql }: SchemaEntry) {
    const old = db.prepare(`${SCHEMA_QUERY} and name = ?`).get(name) as SchemaEntry | undefined
    if (!old || normalizeSpaces(old.sql) === normalizeSpaces(sql)) return
    // An index of an earlier version may have the same name as this table.
    if (type !== 'table' || old.type !== 'table') {
      exec(`drop ${old.type} ${name}`) // created again below
      return
    }
    const columnsIn = (source: Pick<Database, 'prepare'>) =>
      source.prepare(`pragma table_info(${name})`).all() as Column[]
    const known = new Set(columnsIn(db).map((column) => column.name))
    const values = columnsIn(target).map(({ name, type, notnull, dflt_value }) => {
      if (known.has(name)) return `"${name}"`
      return dflt_value ?? (notnull ? (/text/i.test(type) ? "''" : '0') : 'null')
    })
    exec('pragma foreign_keys = off') // otherwise, dropping the table would also delete rows that refer to it
    const rewrite = db.transaction(() => {
      exec(`
        create temp table old_rows as select * from ${name};
        create temp table old_sequence as select * from sqlite_sequence where name = '${name}';
        drop table ${name};
        ${sql};
        insert into ${name} select ${values} from old_rows;
        delete from sqlite_sequence where name = '${name}';
        insert into sqlite_sequence select * from old_sequence; -- never reuse an id
        drop table old_rows;
        drop table old_sequence`)
    })
    try {
      rewrite()
    } catch (error) {
      const forbidden = error instanceof Driver.SqliteError && /CONSTRAINT/.test(error.code)
      throw forbidden ? new MigrationError(name, error) : error
    }
    exec('pragma foreign_keys = on')
  }

  db.exec = (sql) => {
    if (/^\s*create /m.test(sql)) {
      target.exec(sql)
      const created = target
        .prepare(`${SCHEMA_QUERY} and rowid > ? order by rowid`)
        .all(lastId) as SchemaEntry[]
      lastId = created.at(-1)?.id ?? lastId
      created.forEach(migrate)
    }
    return exec(sql)
  }
  return db
}
