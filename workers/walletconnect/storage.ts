import { keystore } from '../host'

/** What the client can do without after a restart, and writes at every message. */
const PASSING = /messages|history|event|verify/

/** The client's memory, kept in the device's secure store with the account's other secrets. */
export class AccountStorage {
  private readonly values = new Map<string, unknown>()

  constructor(private readonly userId: number) {}

  private item = (key: string) => `wc:${this.userId}:${key}`

  async getItem<Value>(key: string): Promise<Value | undefined> {
    if (!this.values.has(key) && !PASSING.test(key)) {
      const stored = await keystore.get(this.item(key))
      if (stored) this.values.set(key, JSON.parse(stored))
    }
    return this.values.get(key) as Value | undefined
  }

  async setItem(key: string, value: unknown): Promise<void> {
    this.values.set(key, value)
    if (!PASSING.test(key)) await keystore.set(this.item(key), JSON.stringify(value))
  }

  async removeItem(key: string): Promise<void> {
    this.values.delete(key)
    if (!PASSING.test(key)) await keystore.remove(this.item(key))
  }

  getKeys = async () => [...this.values.keys()]
  getEntries = async <Value>() => [...this.values] as [string, Value][]
}
