import { keystore } from '../host'

/** Items that the client rewrites at every message and doesn't need after a restart. */
const IN_MEMORY = /messages|history|event|verify/

/** Stores the client's data in the device's secure store, separately for each account. */
export class AccountStorage {
  private readonly values = new Map<string, unknown>()

  constructor(private readonly userId: number) {}

  private item = (key: string) => `wc:${this.userId}:${key}`

  async getItem<Value>(key: string): Promise<Value | undefined> {
    if (!this.values.has(key) && !IN_MEMORY.test(key)) {
      const stored = await keystore.get(this.item(key))
      if (stored) this.values.set(key, JSON.parse(stored))
    }
    return this.values.get(key) as Value | undefined
  }

  async setItem(key: string, value: unknown): Promise<void> {
    this.values.set(key, value)
    if (!IN_MEMORY.test(key)) await keystore.set(this.item(key), JSON.stringify(value))
  }

  async removeItem(key: string): Promise<void> {
    this.values.delete(key)
    if (!IN_MEMORY.test(key)) await keystore.remove(this.item(key))
  }

  getKeys = async () => [...this.values.keys()]
  getEntries = async <Value>() => [...this.values] as [string, Value][]
}
