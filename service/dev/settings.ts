import type { Database } from '../db'
import { ServiceError } from '../errors'

/** Values that tests and developers can set to change the service's responses. */
type Values = {
  /** Whether fees can be sponsored. */
  gasEnabled: boolean
  /** Response to all fee quotes and authorizations, such as {ok: false, code: "ACCOUNT_TOO_NEW"}. */
  gasAnswer: Record<string, unknown>
  /** Results of the recipient check by address. */
  riskyAddresses: Record<string, { level: 'block' | 'warn'; code: string; message?: string }>
  /** Recipients whose transactions are reported as failed. */
  failingRecipients: string[]
  /** Overrides fields of the client configuration. */
  clientConfig: Record<string, unknown>
  banners: Record<string, unknown>[]
  versionFile: Record<string, unknown>
  /** New wallets get no starter balance. */
  emptyWallets: boolean
}

const defaults: Values = {
  gasEnabled: true,
  gasAnswer: {},
  riskyAddresses: {},
  failingRecipients: [],
  clientConfig: {},
  banners: [],
  versionFile: {},
  emptyWallets: Boolean(process.env.ZELVIAN_EMPTY_WALLETS),
}

export type DevSettings = ReturnType<typeof devSettings>

export function devSettings(db: Database) {
  db.exec('create table if not exists dev_settings (key text primary key, value text not null)')
  return {
    get<Key extends keyof Values>(key: Key): Values[Key] {
      const row = db.row<{ value: string }>`select value from dev_settings where key = ${key}`
      return row ? JSON.parse(row.value) : defaults[key]
    },
    /** Without a value, the setting returns to its default. */
    set(key: string, value: unknown) {
      if (!Object.hasOwn(defaults, key)) {
        throw new ServiceError(400, '请求参数有误', 'UNKNOWN_SETTING')
      }
      if (value === undefined || value === null) {
        db.run`delete from dev_settings where key = ${key}`
      } else {
        db.run`insert or replace into dev_settings values (${key}, ${JSON.stringify(value)})`
      }
    },
  }
}
