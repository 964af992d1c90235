import { cpSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { World } from './harness'

/**
 * Signs up Ann and Bob, and saves their service and phones for `World.openWithAccounts`. Creating keys takes
 * most of the processor time of a short test, so it happens once. Returns a function that deletes the files.
 */
export async function createAccounts() {
  const folder = mkdtempSync(join(tmpdir(), 'zelvian-accounts-'))
  const world = new World()
  await world.open()
  const signUp = async (name: string) => {
    // With a given storage, even an empty one, the phone encrypts its secrets with a known key.
    const phone = await world.phone({ storage: { cookies: [], origins: [] } })
    await phone.signUp(`${name}@example.com`)
    await phone.get('home-total').filter({ hasText: /\$\d/ }).waitFor()
    const storage = await phone.context.storageState({ indexedDB: true })
    for (const site of storage.origins as { indexedDB?: { name: string }[] }[]) {
      // This database contains the key, which can't be exported.
      site.indexedDB = site.indexedDB?.filter(({ name }) => name !== 'zelvian-key')
    }
    const text = JSON.stringify(storage).replaceAll(world.origin, 'ORIGIN')
    writeFileSync(join(folder, `${name}.json`), text)
  }
  await Promise.all([signUp('ann'), signUp('bob')])
  await world.stopService()
  cpSync(world.data, join(folder, 'service'), { recursive: true })
  await world.close()
  await world.chromium.close()
  process.env.JOURNEY_ACCOUNTS = folder
  return () => rmSync(folder, { recursive: true, force: true })
}
