import Driver from 'libsql'
import type { Database } from './db'

type Made = { id: number; type: string; name: string; sql: string }
type Column = { name: string; type: string; notnull: 0 | 1; dflt_value: string | null }

const MADE = 'select rowid as id, type, name, sql from sqlite_master where sql is not null'

const spaced = (sql: string) => sql.replace(/\s+/g, ' ')

/** Rows that a new rule forbids neither vanish nor stay outside it: the service does not start. */
class MigrationError extends Error {
  readonly code = 'FORBIDDEN_ROWS'
  constructor(table: string, cause: Error) {
    super(
      `This version forbids what an earlier one left in the table "${table}" (${cause.message}): nothing was lost, and the folder has to be kept, for it holds a part of every key.`,
      { cause },
    )
  }
}

/**
 * Every part of the service creates its tables when it starts. What an earlier version of it left in
 * another form gets the present one then, and keeps its rows.
 */
export function withMigrations(db: Database): Database {
  /** Has every table as it would be in an empty folder. */
  const plan = new Driver(':memory:')
  let planned = 0
  const exec = db.exec.bind(db)

  function bringUpToDate({ type, name, sql }: Made) {
    const old = db.prepare(`${MADE} and name = ?`).get(name) as Made | undefined
    if (!old || spaced(old.sql) === spaced(sql)) return
    // An earlier version may have used the name of this table for an index.
    if (type !== 'table' || old.type !== 'table') {
      exec(`drop ${old.type} ${name}`) // It is created next.
      return
    }
    const columnsIn = (source: Pick<Database, 'prepare'>) =>
      source.prepare(`pragma table_info(${name})`).all() as Column[]
    const known = new Set(columnsIn(db).map((column) => column.name))
    const values = columnsIn(plan).map(({ name, type, notnull, dflt_value }) => {
      if (known.has(name)) return `"${name}"`
      return dflt_value ?? (notnull ? (/text/i.test(type) ? "''" : '0') : 'null')
    })
    exec('pragma foreign_keys = off') // dropping a table would take along what refers to its rows
    const rewrite = db.transaction(() => {
      exec(`
        create temp table former as select * from ${name};
        create temp table counted as select * from sqlite_sequence where name = '${name}';
        drop table ${name};
        ${sql};
        insert into ${name} select ${values} from former;
        delete from sqlite_sequence where name = '${name}';
        insert into sqlite_sequence select * from counted; -- no id is given out twice
        drop table former;
        drop table counted`)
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
      plan.exec(sql)
      const wanted = plan.prepare(`${MADE} and rowid > ? order by rowid`).all(planned) as Made[]
      planned = wanted.at(-1)?.id ?? planned
      wanted.forEach(bringUpToDate)
    }
    return exec(sql)
  }
  return db
}
