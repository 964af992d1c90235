/*
 * Runs the key commands of simulated devices against a real service in the same process and checks
 * the signatures with separate libraries and the wallet's addresses. Requests of the device code
 * go through a stubbed `fetch` into the service's `inject`, while the tests' own requests skip
 * `fetch` and therefore don't meet its mocks. The tests share one service, one data directory and
 * one `phone` with its `account`, which are set up before the first test. The devices share the
 * global objects, so a device has to install its own before its code runs. Many tests sign up an
 * owner of their own, because they change or block the account.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { ed25519 } from '@noble/curves/ed25519.js'
import { schnorr, secp256k1 } from '@noble/curves/secp256k1.js'
import { base58, bech32m } from '@scure/base'
import * as dkls from '@silencelaboratories/dkls-wasm-ll-node'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { createService } from '../../service/createService'
import { installAuthenticator } from '../../src/account/keys/page/authenticator'
import { bitcoinAddressOf, evmAddressOf, suiAddressOf, tronAddressOf } from '../chains/addresses'
import { digestOf } from '../digestOf'
import { startRun } from '../host'
import type { CommandName } from '../keyCommands'
import { keysOfPrivateKey } from '../privatekey/derive'
import type { Hashing } from '../signer'
import { askCosigner } from './askCosigner'
import { thresholdCommands } from './commands'
import { type DeviceKey, makeRecoveryBox } from './deviceKey'
import { openShare, readDeviceKey } from './deviceKeys'
import { signOnDevice } from './ecdsa'
import { keyRounds } from './keyRounds'
import { pack, unpack } from './packet'
import { newRecoveryCode, recoveryKeyPair } from './recoveryCode'
import { recoveryCodeSeen, rememberNewCode } from './recoveryKeys'
import { seal } from './seal'
import { thresholdSigner } from './thresholdSigner'

/**
 * The same host and port appear in the options of the service and in the `host` header that `ask`
 * sends, so change them together.
 */
const ORIGIN = 'http://localhost:8080'
const API = '/api/consumer/v1/consumer'
const dataDir = mkdtempSync(join(tmpdir(), 'threshold-'))

/**
 * Restarts replace this variable. Helpers read it at the time of each call and so reach the
 * current service; don't keep `service.app` or `service.db` across a restart.
 */
let service: Awaited<ReturnType<typeof createService>>
/**
 * Every start uses the same data directory, so a restarted service finds the earlier accounts and
 * keys. Close the running service before calling this again.
 */
async function startService() {
  service = await createService({ port: 8080, dataDir, distDir: dataDir })
  await service.app.ready()
}
// The service is closed before its directory is deleted, because it still uses the files there
// until then.
afterAll(async () => {
  await service.app.close()
  rmSync(dataDir, { recursive: true })
})

/**
 * Hands a request directly to the service. `host` comes after the caller's headers, so they can't
 * replace it.
 */
const ask = (url: string, { method, headers, body }: RequestInit = {}) =>
  service.app.inject({
    url,
    method: method as 'GET' | 'POST',
    headers: { ...(headers as Record<string, string>), host: 'localhost:8080' },
    payload: body as string,
  })

/** Connects the page's code with the service while `online` is true. */
let online = true
// Tests put their spies on top of this stub, and restoring those spies leads back to it. The
// response carries only the body and the status, no headers from the service.
vi.stubGlobal('fetch', async (url: string, request?: RequestInit) => {
  // A real `fetch` also reports a missing connection with a TypeError. The flag is read for each
  // request, so a test can switch it between two calls.
  if (!online) throw new TypeError('fetch failed')
  const { body, statusCode } = await ask(url, request)
  return new Response(body, { status: statusCode })
})

/**
 * The loose type allows calling commands by name with any arguments. In return, the compiler
 * doesn't notice wrong arguments in these tests.
 */
const table = thresholdCommands(keyRounds(dkls)) as Record<
  string,
  (args: unknown, run: ReturnType<typeof startRun>) => Promise<unknown>
>

/** A phone or browser with its own secure store. */
function device() {
  // Stands for the phone's secure store. Tests read and change it directly to copy keys to a
  // thief, damage an entry or check that nothing was saved.
  const items = new Map<string, string>()
  const page = {
    __VX_NATIVE_KEYSTORE__: {
      get: async (key: string) => items.get(key) ?? null,
      set: async (key: string, value: string) => void items.set(key, value),
      remove: async (key: string) => void items.delete(key),
    },
    __VX_NATIVE_BIOMETRIC__: {
      // Succeeds or fails like the biometric prompt, depending on the flag at the moment of the
      // call. A test can thus take the phone away from its owner after signing up.
      authenticate: async () => {
        if (!self.isWithOwner) throw new Error('user_cancel')
      },
    },
    ReactNativeWebView: { postMessage: (text: string) => void self.posted.push(JSON.parse(text)) },
    navigator: { language: 'en' },
    location: { hostname: 'localhost', origin: ORIGIN },
  }
  // The functions in `page` refer to `self` before it is declared. That works because they run
  // only after `device` has got this far.
  const self = {
    items,
    posted: [] as Record<string, unknown>[],
    token: '',
    /** False: a thief holds the unlocked phone. */
    isWithOwner: true,
    // The last device to call this owns the globals, including the store and the session token.
    // Code that is called directly, without `call` or `signer`, needs this first.
    use() {
      for (const [name, value] of Object.entries(page)) vi.stubGlobal(name, value)
      vi.stubGlobal('localStorage', { getItem: () => self.token })
    },
    // Don't let calls of two devices overlap: the second would exchange the globals while the
    // first still works with them. An unknown command name gives `undefined` instead of an error.
    async call<Answer>(command: string, args?: unknown): Promise<Answer> {
      self.use()
      return (await table[command]?.(args, startRun(command as CommandName))) as Answer
    },
    // The signer keeps the IDs, but takes the session from the globals when it signs. If another
    // device was used in between, call `use` again.
    async signer(userId: number, walletId: number) {
      self.use()
      return thresholdSigner(keyRounds(dkls), userId, walletId)
    },
  }
  // The spread copies only the outer object, so the authenticator gets the same inner objects,
  // such as `navigator`, that `use` installs later.
  installAuthenticator({ ...page, crypto })
  return self
}
type Device = ReturnType<typeof device>

/**
 * The body decides the method: `null` or nothing makes a GET, while an empty object `{}` still
 * makes a POST. Answers with a status of 300 or more become errors with the service's message.
 */
async function api<Answer>(path: string, body?: unknown, token = ''): Promise<Answer> {
  const answer = await ask(API + path, {
    method: body ? 'POST' : 'GET',
    headers: { authorization: `Bearer ${token}`, 'content-type': 'application/json' },
    body: body ? JSON.stringify(body) : undefined,
  })
  if (answer.statusCode >= 300) throw new Error(answer.json().message)
  return answer.json()
}

/**
 * Gets a code by e-mail, reads it from the service's development mailbox and exchanges it for a
 * token. The token is tied to the purpose: one for `login` can't replace a recovery key, and one
 * for `recovery_reset` can't register a device.
 */
async function emailProof(email: string, purpose = 'login') {
  await api('/auth/email-otp', { email, purpose })
  const mails = await ask(`/dev/mail?to=${encodeURIComponent(email)}`)
  const otp = mails.json()[0].code
  return (await api<{ tempToken: string }>('/auth/verify-otp', { email, otp })).tempToken
}

type Created = { token: string; userId: number; walletId: number; recoveryCode: string }
/**
 * Registers the device and creates its first wallet. The token has to be stored before
 * `createWallet`, which runs in that session. The result contains the recovery code, which a later
 * wallet of the account doesn't return.
 */
async function signUp(phone: Device, email: string): Promise<Created> {
  const tempToken = await emailProof(email)
  const { token, userId } = await phone.call<Created>('register', { tempToken })
  phone.token = token
  const wallet = await phone.call<Created>('createWallet', { userId, hdIndex: 0, label: 'One' })
  return { ...wallet, token, userId }
}

const message = new TextEncoder().encode('pay 5 to somebody')

/** Signs with every key and verifies the signatures with the addresses. */
async function signsEverything(phone: Device, { userId, walletId }: Created) {
  const signer = await phone.signer(userId, walletId)
  const { addresses } = signer
  // Recovers the public key from the signature instead of asking the signer for it. A wrong key,
  // digest or recovery number leads to a different address, so comparing the address checks them
  // all.
  const ecdsa = async (family: 'EVM' | 'TRX' | 'BTC', hashing: Hashing) => {
    const { r, s, recovery } = await signer.ecdsa(family, message, hashing)
    const signature = new secp256k1.Signature(r, s, recovery)
    return signature.recoverPublicKey(digestOf(message, hashing)).toBytes()
  }
  expect(evmAddressOf(await ecdsa('EVM', 'keccak256'))).toBe(addresses.EVM)
  expect(tronAddressOf(await ecdsa('TRX', 'sha256'))).toBe(addresses.TRX)
  expect(bitcoinAddressOf(await ecdsa('BTC', 'doubleSha256'), 'p2wpkh')).toBe(addresses.BTC)

  // A Solana address is the public key itself in base58. A Sui address is only a hash, so that key
  // comes from the signer and is compared with the address separately.
  const solanaKey = base58.decode(String(addresses.SOL))
  expect(ed25519.verify(await signer.eddsa('SOL', message), message, solanaKey)).toBe(true)
  const suiKey = await signer.publicKey('SUI')
  expect(ed25519.verify(await signer.eddsa('SUI', message), message, suiKey)).toBe(true)
  expect(suiAddressOf(suiKey)).toBe(addresses.SUI)

  // The first word of the address is the witness version and not part of the key. Of the 53 words,
  // the other 52 hold the 32 bytes of the output key.
  const { words } = bech32m.decode(addresses.BTC_TR as `bc1${string}`)
  const digest = digestOf(message, 'sha256')
  const taprootKey = bech32m.fromWords(words.slice(1))
  expect(schnorr.verify(await signer.schnorr(digest), digest, taprootKey)).toBe(true)
}

const email = 'user@example.com'
const phone = device()
let account: Created
// Several minutes of signing aren't needed here, but key generation can take longer than the
// default limit for hooks, so this one gets 60 seconds.
beforeAll(async () => {
  await startService()
  account = await signUp(phone, email)
}, 60_000)

test('a new wallet creates valid signatures for all its addresses', async () => {
  const { list } = await api<{ list: Record<string, unknown>[] }>('/wallet/list', null, phone.token)
  const signer = await phone.signer(account.userId, account.walletId)
  expect(list).toMatchObject([
    { id: account.walletId, hd_index: 0, backedUp: true, addresses: signer.addresses },
  ])
  await signsEverything(phone, account)
  // Expects exactly `dkg active`, `dkg done`, `finalize active`, `finalize done`. This holds only
  // while the shared phone has created a single wallet, so don't create another one with it before
  // this test.
  const steps = phone.posted.filter(({ kind }) => kind === 'progress')
  expect(steps.map(({ step, status }) => `${step} ${status}`)).toEqual(
    ['dkg', 'finalize'].flatMap((step) => [`${step} active`, `${step} done`]),
  )
  // Phones reject large items.
  for (const item of phone.items.values()) expect(item.length).toBeLessThan(2_000)
})

test('the recovery code also restores a second wallet, even if the last response was lost', async () => {
  const owner = device()
  const { userId, walletId, recoveryCode } = await signUp(owner, 'two@example.com')
  const reachable = globalThis.fetch
  // The request reaches the service, and only its answer is lost. The mock removes itself before
  // it throws, so a second attempt gets through and the command can still succeed.
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, request) => {
    const answer = await reachable(url, request)
    if (!String(url).endsWith('/create/finish')) return answer
    vi.restoreAllMocks()
    throw new TypeError('connection lost')
  })
  const second = await owner.call<Created>('createWallet', { userId, hdIndex: 1, label: 'Two' })
  // The second wallet is backed up with the code that already exists, so there is no new one to
  // show.
  expect(second.recoveryCode).toBeUndefined()

  const fresh = device()
  fresh.token = owner.token
  expect(await fresh.call('restoreAllV2', { userId, code: recoveryCode })).toEqual({
    restored: [walletId, second.walletId],
  })

  // A thief with a stolen session could have added such a wallet.
  service.db.prepare("update recovery_boxes set box = 'AAAA' where wallet_id = ?").run(walletId)
  // One unreadable box doesn't stop the restore of the others. The second wallet is listed again
  // although this device already has its keys from the call before.
  expect(await fresh.call('restoreAllV2', { userId, code: recoveryCode })).toEqual({
    restored: [second.walletId],
  })
})

test('if the last response is lost, the new wallet has its keys on the device, and its code is shown', async () => {
  const owner = device()
  const tempToken = await emailProof('lost@example.com')
  const reachable = globalThis.fetch
  // Unlike in the test before, every answer to the last step is lost, so the command gives up
  // although the service has finished the wallet.
  const line = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, request) => {
    const answer = await reachable(url, request)
    if (String(url).endsWith('/create/finish')) throw new TypeError('connection lost')
    return answer
  })
  const { token, userId } = await owner.call<Created>('register', { tempToken })
  owner.token = token
  const wallet = { userId, hdIndex: 0, label: 'One' }
  await expect(owner.call('createWallet', wallet)).rejects.toThrow('连不上服务')
  line.mockRestore()
  const { list } = await api<{ list: { id: number }[] }>('/wallet/list', null, token)
  expect(list).toHaveLength(1)
  const walletId = Number(list[0]?.id)
  // The keys must have been saved before the last request. Otherwise the service would now list a
  // wallet whose device part exists nowhere.
  expect(await owner.call('hasLocalShares', { userId, walletId })).toMatchObject({ complete: true })
  // `createWallet` failed and returned no code, so this is the only way to it. The restore below
  // shows that it is the code the backup was made for.
  const { code } = await owner.call<{ code: string }>('unseenRecoveryCode', { userId })
  const fresh = device()
  fresh.token = token
  expect(await fresh.call('restoreAllV2', { userId, code })).toEqual({ restored: [walletId] })
})

test('only the owner gets signatures, and only for data that the service has seen', async () => {
  const signer = await phone.signer(account.userId, account.walletId)
  // The same signer accepts BTC with `doubleSha256`, as `signsEverything` shows. The hashing has
  // to fit the chain.
  await expect(signer.ecdsa('BTC', message, 'sha256')).rejects.toThrow('不支持')

  // A thief with a stolen session lacks the device's key. They can neither sign nor increase the count of
  // invalid messages.
  const packet = pack({ one: [] })
  const stolen = { about: account.walletId, packet, proof: 'AAAA' }
  await expect(api('/threshold/ecdsa', stolen, phone.token)).rejects.toThrow('没有这个钱包的密钥')
  // The refused attempt is reported to the owner. Arrays have to match in length, so there is
  // exactly one message.
  const inbox = await api('/notifications?box=security', undefined, phone.token)
  expect(inbox).toMatchObject({ list: [{ kind: 'security.misuse' }] })

  const { token } = phone
  // The signer still names the owner's wallet but now acts in a stranger's session. `use` is
  // needed because signing up the stranger installed the other device's globals.
  phone.token = (await signUp(device(), 'thief@example.com')).token
  phone.use()
  await expect(signer.ecdsa('EVM', message, 'keccak256')).rejects.toThrow('找不到这个钱包')
  await expect(signer.eddsa('SOL', message)).rejects.toThrow('找不到这个钱包')
  // Later tests use this phone, so it gets its own session back.
  phone.token = token
})

/** Changes one number in a message, which stays readable. */
function falsify(payload: Uint8Array): Uint8Array {
  // Looks beyond the first 5,000 bytes for a 0x18 followed by at least 0x20, and flips the lowest
  // bit of the second byte: 0x20 becomes 0x21, and 0x21 becomes 0x20. The length stays the same,
  // and `with` returns a copy, so the original message isn't touched.
  const at = payload.findIndex((byte, i) => i > 5_000 && payload[i - 1] === 0x18 && byte >= 0x20)
  return payload.with(at, (payload[at] ?? 0) ^ 1)
}

/**
 * Changes only messages of more than 40,000 bytes. The smaller ones stay valid, so signing gets as
 * far as the round with the large ones.
 */
const altered = (payloads: Uint8Array[]) =>
  payloads.map((payload) => (payload.length > 40_000 ? falsify(payload) : payload))

/** The device signs its messages, so they have to be changed inside the library. */
function cheatingDevice() {
  // Keeps the original method before the spy takes its place. The session runs it with its own
  // `this`, and only the messages that come out of it are exchanged.
  const { handleMessages } = dkls.SignSession.prototype
  return vi.spyOn(dkls.SignSession.prototype, 'handleMessages').mockImplementation(function (
    this: dkls.SignSession,
    messages,
  ) {
    const sent = handleMessages.call(this, messages)
    return altered(sent.map(({ payload }) => payload)).map((one) => new dkls.Message(one, 0, 1))
  })
}

function cheatingService() {
  const honest = globalThis.fetch
  return vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, request) => {
    const answer = await honest(url, request)
    // Only the answer to the last request is changed. Its packet is unpacked, the messages in
    // `three` are altered, and the rest is packed again as it was.
    if (!String(url).endsWith('/ecdsa/finish')) return answer
    const sent = unpack<{ three: Uint8Array[] }>((await answer.json()).packet)
    return Response.json({ packet: pack({ ...sent, three: altered(sent.three) }) })
  })
}

// Each row names the cheating side, the function that makes it cheat and the expected error. The
// service detects a cheating device, and the device detects a cheating service.
test.each([
  ['device', cheatingDevice, '签名数据有误'],
  ['service', cheatingService, '服务的答复有误'],
])(
  'signing stops for good after three invalid messages of a dishonest %s',
  async (role, cheat, refusal) => {
    // The block is permanent, so each case needs a new owner. With the shared phone, all later
    // tests that sign would fail.
    const owner = device()
    const { userId, walletId } = await signUp(owner, `cheating-${role}@example.com`)
    const sign = async () =>
      (await owner.signer(userId, walletId)).ecdsa('EVM', message, 'keccak256')
    const cheating = cheat()
    for (const _ of [1, 2, 3]) await expect(sign()).rejects.toThrow(refusal)
    cheating.mockRestore()
    // The restart shows that the count isn't just kept in memory. The cheating has ended by then,
    // so the fourth attempt is honest and still refused.
    await service.app.close()
    await startService()
    await expect(sign()).rejects.toThrow('已停止签名')
    // The block covers ECDSA only. Ed25519 signatures of the same wallet, 64 bytes long, continue
    // to work.
    expect(await (await owner.signer(userId, walletId)).eddsa('SOL', message)).toHaveLength(64)
  },
)

test("malformed or unfinished signatures don't affect other users", async () => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  const owner = device()
  const { userId, walletId } = await signUp(owner, 'senseless@example.com')
  // Reads from the global store, which belongs to the new owner because `signUp` used that device
  // last.
  const key = (await readDeviceKey(userId, walletId)) as DeviceKey
  const { ecdsa } = await openShare(walletId, key)
  // Does the first half of a signature and returns a function for the second half. The ID and the
  // finished packet are attached to that function, so that the test can also send them without the
  // device's proof.
  const begin = async () => {
    const rounds = signOnDevice(dkls, ecdsa, digestOf(message, 'keccak256'))
    type First = Parameters<typeof rounds.second>[0] & { signing: string }
    const first = await askCosigner<First>(key, 'ecdsa', walletId, rounds.first())
    const finish = {
      rounds: rounds.second(first),
      family: 'EVM',
      bytes: message,
      hashing: 'keccak256',
    }
    const end = () => askCosigner(key, 'ecdsa/finish', first.signing, finish)
    return Object.assign(end, { signing: first.signing, packet: pack(finish) })
  }
  // A thief with a stolen session can't complete a signature of the device.
  const { signing, packet } = await begin()
  // The ID and the packet are genuine, and only the proof is wrong. The refusal therefore can't
  // come from malformed data.
  const stolen = { about: signing, packet, proof: 'AAAA' }
  await expect(api('/threshold/ecdsa/finish', stolen, owner.token)).rejects.toThrow('没有这个钱包')
  // `forgotten` is begun before `open`. This order decides which of the two is dropped below.
  const [forgotten, open] = [await begin(), await begin()]
  // Sends 300 malformed messages with parts of 0 to 49 and 0 to 299 bytes. None of them may end
  // the signatures that are already begun.
  for (let nth = 0; nth < 300; nth += 1) {
    const one = [new Uint8Array(nth % 50), new Uint8Array(nth)]
    await expect(askCosigner(key, 'ecdsa', walletId, { one })).rejects.toThrow('参数有误')
  }
  // With these nine and `open`, ten signatures are newer than `forgotten`, which is expected to be
  // gone. `open` has only nine newer ones and has to survive.
  for (let nth = 0; nth < 9; nth += 1) await begin()
  await expect(forgotten()).rejects.toThrow('签名已中断')
  // They can't disturb it either by adding a wallet and starting signatures with its key.
  const added = await owner.call<Created>('createWallet', { userId, hdIndex: 1, label: 'Two' })
  const itsKey = (await readDeviceKey(userId, added.walletId)) as DeviceKey
  const its = await openShare(added.walletId, itsKey)
  // Twelve signatures would be enough to push out `open` if they counted for the first wallet.
  // They belong to the second wallet's key, so `open` can still be finished.
  for (let nth = 0; nth < 12; nth += 1) {
    const rounds = signOnDevice(dkls, its.ecdsa, digestOf(message, 'keccak256'))
    await askCosigner(itsKey, 'ecdsa', added.walletId, rounds.first())
  }
  expect(await open()).toHaveProperty('last')
  await signsEverything(phone, account)
})

test.each([
  ['a tag for big numbers', [0xc2, 0x41, 1]],
  ['the same in a list without a length', [0x9f, 0xc2, 0x41, 1, 0xff]],
  ['a value that contains itself', [0xd8, 0x1c, 0x81, 0xd8, 0x1d, 0]],
  ['a list of millions', [0x9a, 0, 0x10, 0, 0, ...Array(2 ** 20).fill(0)]],
])('%s is rejected immediately', (_, bytes) => {
  // Encodes the raw bytes as base64, the form in which `unpack` gets a packet.
  const read = () => unpack(Buffer.from(bytes).toString('base64'))
  // The message has to begin with one of these texts. A failure for another reason, such as
  // running out of memory, doesn't pass as a rejection.
  expect(read).toThrow(/^(Expected fewer values|Expected a value with|Unexpected tag)/)
})

test('a signature for one chain is not valid on another', async () => {
  const signer = await phone.signer(account.userId, account.walletId)
  const digest = digestOf(message, 'sha256')
  const suiKey = await signer.publicKey('SUI')
  // Both chains use Ed25519, but with different keys. A Sui digest signed as a Solana message
  // therefore fails with the Sui key.
  expect(ed25519.verify(await signer.eddsa('SOL', digest), digest, suiKey)).toBe(false)
  // The same chain and hashing accept the 17-byte `message`, but not this 32-byte digest.
  await expect(signer.ecdsa('TRX', digest, 'sha256')).rejects.toThrow('不支持')
})

test('only the right recovery code restores the keys on a new device', async () => {
  const fresh = device()
  // The same e-mail address leads to the existing account, so this is a second device of the same
  // user and not a new user.
  const { token, userId } = await fresh.call<Created>('register', {
    tempToken: await emailProof(email),
  })
  fresh.token = token
  expect(userId).toBe(account.userId)

  const wrong = { userId, code: 'AAAA-BBBB-CCCC-DDDD-EEEE-FFFF' }
  await expect(fresh.call('restoreAllV2', wrong)).rejects.toThrow('请检查恢复码是否正确,或重试。')
  // The failed attempt must leave no keys behind.
  expect(await fresh.call('hasLocalShares', account)).toEqual({ complete: false, addresses: [] })

  // Small letters, spaces instead of hyphens and spaces around the code are accepted: `AAAA-BBBB`
  // may be typed as ` aaaa bbbb `.
  const typed = { userId, code: ` ${account.recoveryCode.toLowerCase().replaceAll('-', ' ')} ` }
  expect(await fresh.call('restoreAllV2', typed)).toEqual({ restored: [account.walletId] })
  const { addresses } = await phone.signer(userId, account.walletId)
  expect(await fresh.call('hasLocalShares', account)).toEqual({
    complete: true,
    addresses: Object.values(addresses),
  })
  await signsEverything(fresh, account)
  // A restore must not invalidate the keys of the first phone.
  await signsEverything(phone, account)
})

type ExportedKeys = { keys: { address: string; privateKey: string }[] }

test('the recovery code and any phone export the private keys, even without the service', async () => {
  // These devices get their keys in three ways: by creating the wallet, with the recovery code and
  // through a device link. Exporting has to work for all three.
  const [owner, restored, linked] = [device(), device(), device()]
  const { userId, walletId, recoveryCode: code } = await signUp(owner, 'export@example.com')
  const second = await owner.call<Created>('createWallet', { userId, hdIndex: 1, label: 'Two' })
  restored.token = linked.token = owner.token
  await restored.call('restoreAllV2', { userId, code })
  const link = await linked.call<{ sessionId: string }>('deviceLinkStartReceive')
  await owner.call('deviceLinkSend', { userId, ...link })
  await linked.call('deviceLinkReceive', { userId, ...link })

  const own = service.wallets.of(userId)
  // Expects one key for each of the four addresses in any order, and derives the addresses again
  // from each key. SOL and SUI aren't among the exported keys.
  const exported = async (phone: Device, { id, addresses }: (typeof own)[number]) => {
    const { keys } = await phone.call<ExportedKeys>('exportPrivateKeys', {
      userId,
      walletId: id,
      code,
    })
    const { EVM, TRX, BTC, BTC_TR } = addresses
    expect(keys.map(({ address }) => address).sort()).toEqual([EVM, TRX, BTC, BTC_TR].sort())
    for (const { address, privateKey } of keys) {
      expect(keysOfPrivateKey(privateKey, 'EVM').map((key) => key.address)).toContain(address)
    }
  }
  const [first] = own
  if (!first) throw new Error('no wallet')
  await exported(owner, first) // no copy exists yet

  for (const phone of [owner, restored, linked]) {
    await phone.call('autoRestoreAll', { userId }) // runs when the app has loaded the wallets
    // Tries two failures for each device: no connection at all, and a service that refuses the
    // session. In both cases the copy on the device has to suffice.
    online = false
    for (const wallet of own) await exported(phone, wallet)
    online = true
    const { token } = phone
    phone.token = 'refused'
    for (const wallet of own) await exported(phone, wallet)
    phone.token = token
  }

  const wrong = { userId, walletId, code: 'AAAA-BBBB-CCCC-DDDD-EEEE-FFFF' }
  await expect(owner.call('exportPrivateKeys', wrong)).rejects.toThrow(
    '请检查恢复码是否正确,或重试。',
  )

  // A malicious service once sends a wrong part to a phone without a copy.
  const shareOf = (id: number) =>
    (
      service.db.prepare('select share from key_shares where wallet_id = ?').get(id) as {
        share: string
      }
    ).share
  const share = shareOf(walletId)
  // Used to give the first wallet the service's part of the second one. That part is well formed
  // and belongs to the same user, so only a comparison with the wallet's addresses reveals it.
  const write = service.db.prepare('update key_shares set share = ? where wallet_id = ?')
  const late = device()
  late.token = owner.token
  await late.call('restoreAllV2', { userId, code })
  write.run(shareOf(second.walletId), walletId)
  // The owner's phone has a copy and doesn't depend on the changed part. `late` has never run
  // `autoRestoreAll`, so it has to rely on the service and notices the difference.
  await exported(owner, first)
  await expect(exported(late, first)).rejects.toThrow('与钱包地址不符')
  write.run(share, walletId)
  // Works with the right part, so the wrong one wasn't kept as a copy.
  await exported(late, first)

  // The copy survives all failures after the service is gone.
  const [item, foreign] = [walletId, second.walletId].map((id) => `share:${userId}:${id}`)
  const storedCopy = owner.items.get(item ?? '') ?? ''
  online = false
  // Puts the second wallet's entry in the place of the first one. The export has to refuse it, and
  // work again once the right entry is back.
  owner.items.set(item ?? '', owner.items.get(foreign ?? '') ?? '')
  await expect(exported(owner, first)).rejects.toThrow('与钱包地址不符')
  owner.items.set(item ?? '', storedCopy)
  await exported(owner, first)
  online = true
})

test('a new code replaces the old one for all wallets that are backed up with it', async () => {
  const [owner, other] = [device(), device()]
  const { userId, walletId, recoveryCode } = await signUp(owner, 'rotate@example.com')
  other.token = owner.token
  const restore = (code: string) => {
    const fresh = device()
    fresh.token = owner.token
    return fresh.call('restoreAllV2', { userId, code })
  }
  async function rotateOn(phone: Device) {
    // Replacing a code takes three steps: create it, store backups for it and then make it valid
    // with an e-mail code. `left` lists the wallets that this phone couldn't back up.
    const next = await phone.call<{ code: string; pubkey: string }>('genRecoveryCode')
    const { left } = await phone.call<{ left: number[] }>('prepareRotate', { userId, ...next })
    // The new backups only wait until the last step. If the user stops here, the old code still
    // has to restore everything.
    expect(await restore(recoveryCode)).toEqual({ restored: [walletId] })
    const tempToken = await emailProof('rotate@example.com', 'recovery_reset')
    await api('/recovery/pubkey/rotate', { tempToken, pubkey: next.pubkey }, owner.token)
    return { ...next, left }
  }

  // This phone has the session but no keys, so the wallet stays in `left`. Its old backup must
  // remain, because otherwise no code could restore it.
  const foreign = await rotateOn(other)
  expect(foreign.left).toEqual([walletId])
  expect(await restore(recoveryCode)).toEqual({ restored: [walletId] })
  const args = { userId, walletId, code: recoveryCode }
  expect(await owner.call('exportPrivateKeys', args)).toHaveProperty('keys')

  // The owner's phone has the keys and leaves nothing out. Only now does the old code lose its
  // use, both for restoring and for exporting.
  const own = await rotateOn(owner)
  expect(own.left).toEqual([])
  await expect(restore(recoveryCode)).rejects.toThrow('请检查恢复码是否正确,或重试。')
  await expect(owner.call('exportPrivateKeys', args)).rejects.toThrow(
    '请检查恢复码是否正确,或重试。',
  )
  expect(await restore(own.code)).toEqual({ restored: [walletId] })

  // The code is kept until the user has seen it.
  expect(await owner.call('unseenRecoveryCode', { userId })).toEqual({ code: own.code })
  // Confirms that the user has seen the code, which ends its storage for display.
  await owner.call('recoveryCodeSeen', { userId })
  expect(await owner.call('unseenRecoveryCode', { userId })).toEqual({})
})

test("a thief with the unlocked phone can't get a recovery code", async () => {
  const found = device()
  const { userId, walletId, recoveryCode: code } = await signUp(found, 'found@example.com')
  found.isWithOwner = false
  // Each of these commands gives out keys or backs them up for a code that the caller chooses.
  // Without the owner, all of them have to end like a cancelled prompt.
  for (const [command, args] of Object.entries({
    prepareRotate: { code: newRecoveryCode() },
    addRecoveryToAllWallets: { code: newRecoveryCode() },
    deviceLinkSend: { sessionId: 'link', receiverPub: recoveryKeyPair(code).publicKey },
    exportPrivateKeys: { walletId, code },
  })) {
    await expect(found.call(command, { userId, ...args })).rejects.toThrow('你取消了操作')
  }
  // So is a code that was visible when the app closed.
  vi.resetModules()
  // After the reset, the import creates a new instance of the module without the memory of the old
  // one, as after a restart of the app. The store of the phone stays.
  const restarted = await import('./recoveryKeys')
  found.use()
  await expect(restarted.unseenRecoveryCode({ userId })).rejects.toThrow('你取消了操作')
  found.isWithOwner = true
  expect(await restarted.unseenRecoveryCode({ userId })).toEqual({ code })
  found.isWithOwner = false

  // Also for an account with only a private-key wallet, because its first code would restore all later
  // wallets.
  const tempToken = await emailProof('phrase@example.com')
  // Registering works without the owner's approval, and so does adding the address below. Only
  // creating the wallet, which would bring the first recovery code, is refused.
  const other = await found.call<Created>('register', { tempToken })
  found.token = other.token
  const { challenge } = await api<{ challenge: string }>(
    '/wallet/address/challenge',
    {},
    other.token,
  )
  const addresses = [{ family: 'EVM', address: '0x52908400098527886E0F7030069857D2E4169EE7' }]
  await api('/wallet/private-key', { addresses, challenge }, other.token)
  const wallet = { userId: other.userId, hdIndex: 1, label: 'Two' }
  await expect(found.call('createWallet', wallet)).rejects.toThrow('你取消了操作')
})

test("parallel changes don't lose a new recovery code", async () => {
  const phone = device()
  phone.use()
  const codes = [newRecoveryCode(), newRecoveryCode()]
  // All three calls read and write the same stored entry. If they didn't wait for each other, the
  // last one to write would erase the codes of the others.
  await Promise.all([
    ...codes.map((code) => rememberNewCode(1, code)),
    recoveryCodeSeen({ userId: 1 }),
  ])
  const { made } = JSON.parse(phone.items.get('recovery:1:') ?? '')
  // Both codes are kept in the order of the calls, as public keys and not as the codes themselves.
  expect(made).toEqual(
    codes.map((code) => ({
      publicKey: recoveryKeyPair(code).publicKey,
      proof: expect.any(String),
      since: expect.any(Number),
    })),
  )
})

test("keys are backed up only for the owner's recovery code", async () => {
  const [owner, linked] = [device(), device()]
  // this phone's clock is years ahead
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 1e11 })
  // The clock is shifted by 1e11 ms, about three years, only while signing up. What the phone
  // records then is dated later than the code made below, and the newer code still has to win.
  const { userId, walletId, recoveryCode } = await signUp(owner, 'sealed@example.com')
  vi.useRealTimers()
  linked.token = owner.token
  const backUp = (phone: Device) => phone.call('upgradeBoxesToV3', { userId })
  const boxesOf = (id: number) =>
    service.db.prepare('select * from recovery_boxes where wallet_id = ?').all(id)
  // Lets the service name another recovery key without changing any backup.
  const set = (publicKey: string) =>
    service.db
      .prepare('update recovery_keys set public_key = ? where user_id = ?')
      .run(publicKey, userId)
  const { pubkey: first } = await api<{ pubkey: string }>('/recovery/pubkey', null, owner.token)

  // A phone that doesn't know the code has to ask the user for it.
  await expect(backUp(linked)).rejects.toThrow('不认识')
  // Restoring with the code makes it known to this phone, so backing up works afterwards.
  await linked.call('restoreAllV2', { userId, code: recoveryCode })
  await backUp(linked)

  // A malicious service names its own key and reports that nothing is backed up.
  const foreign = await device().call<{ pubkey: string }>('genRecoveryCode')
  set(foreign.pubkey)
  // Backing up and creating a wallet would both encrypt keys for the named recovery key, so both
  // have to stop on phones with a different one.
  for (const phone of [owner, linked]) {
    await expect(backUp(phone)).rejects.toThrow('不认识')
    const wallet = { userId, hdIndex: 1, label: 'Two' }
    await expect(phone.call('createWallet', wallet)).rejects.toThrow('不认识')
  }
  set(first)

  // Other phones accept the new code and never return to the replaced one.
  const next = await linked.call<{ code: string; pubkey: string }>('genRecoveryCode')
  await linked.call('prepareRotate', { userId, ...next })
  // Taken after the new backups were prepared but before the new key becomes valid. The comparison
  // below shows that the service is back in this state.
  const old = boxesOf(walletId)
  set(next.pubkey)
  for (const phone of [owner, linked]) await backUp(phone)
  // These two devices get their keys only after the change, one with the new code and one through
  // a link. They also have to learn that the first code was replaced.
  const [restored, received] = [device(), device()]
  restored.token = received.token = owner.token
  await restored.call('restoreAllV2', { userId, code: next.code })
  const link = await received.call<{ sessionId: string }>('deviceLinkStartReceive')
  await restored.call('deviceLinkSend', { userId, ...link })
  await received.call('deviceLinkReceive', { userId, ...link })
  set(first)
  expect(boxesOf(walletId)).toEqual(old) // with a note that was valid before
  // The service now shows exactly what was valid before. Only what each phone remembers itself can
  // tell it that this key is outdated.
  for (const phone of [owner, linked, restored, received]) {
    await expect(backUp(phone)).rejects.toThrow('不认识')
  }
})

test('a thief who creates the first recovery code with a stolen session gets no keys', async () => {
  const [owner, thief] = [device(), device()]
  const email = 'first@example.com'
  const { token, userId } = await owner.call<Created>('register', {
    tempToken: await emailProof(email),
  })
  owner.token = token
  thief.token = token
  const far = { userId, hdIndex: 1_000_000, label: 'Gift' }
  const thiefWallet = await thief.call<Created>('createWallet', far)
  // The requested index of 1,000,000 isn't used. The service numbers the first wallet 0.
  expect(service.wallets.get(thiefWallet.walletId)?.hdIndex).toBe(0)
  const { list } = await api<{ list: { kind: string }[] }>('/notifications', null, token)
  expect(list.map(({ kind }) => kind)).toContain('notice.recovery')
  const make = () => owner.call<Created>('createWallet', { userId, hdIndex: 1, label: 'Mine' })
  // The account already has a recovery key, but it isn't one that this phone knows. Creating a
  // wallet now would back it up for the thief.
  await expect(make()).rejects.toThrow('不认识')

  const next = await owner.call<{ code: string; pubkey: string }>('genRecoveryCode')
  // The owner's phone has no keys for the thief's wallet and can't back it up for the new code.
  expect(await owner.call('prepareRotate', { userId, ...next })).toEqual({
    left: [thiefWallet.walletId],
  })
  const tempToken = await emailProof(email, 'recovery_reset')
  await api('/recovery/pubkey/rotate', { tempToken, pubkey: next.pubkey }, token)
  const { walletId } = await make()
  const [robbed, fresh] = [device(), device()]
  robbed.token = fresh.token = token
  // The thief's code still works for the thief's own wallet, so this call succeeds. It must not
  // bring the keys of the wallet that the owner created after the change.
  await robbed.call('restoreAllV2', { userId, code: thiefWallet.recoveryCode })
  expect(await robbed.call('hasLocalShares', { userId, walletId })).toMatchObject({
    complete: false,
  })
  expect(await fresh.call('restoreAllV2', { userId, code: next.code })).toEqual({
    restored: [walletId],
  })
})

test("a restore accepts only the owner's keys, and never overwrites others", async () => {
  const owner = device()
  const { userId, walletId, recoveryCode } = await signUp(owner, 'restore@example.com')
  const item = `share:${userId}:${walletId}`
  const key = JSON.parse(String(owner.items.get(item)))
  const { pubkey } = await api<{ pubkey: string }>('/recovery/pubkey', null, owner.token)
  // These texts complete the `update` statement in the loop. Each takes the new value first and
  // the wallet's ID second.
  const boxes = 'recovery_boxes set box = ? where wallet_id = ?'
  const addresses = "wallet_addresses set address = ? where wallet_id = ? and family = 'SOL'"
  const { box, note } = service.db
    .prepare('select box, note from recovery_boxes where wallet_id = ?')
    .get(walletId) as { box: string; note: string }

  // Contains the right keys, but is sealed without a proof. Anybody who knows the public key could
  // make such a box.
  const forged = await seal(pubkey, key)
  const next = await owner.call<{ pubkey: string }>('genRecoveryCode')
  const replaced = { publicKey: next.pubkey, proof: '', since: 0 }
  // The note is made with the wallet's real key, but for a different recovery key, so it doesn't
  // fit the box that stays in place.
  const { note: misleading } = await makeRecoveryBox(walletId, key, replaced)
  // Each row has a statement, a wrong value and the valid one. The third row leaves the backup
  // alone and changes an address, so the restored keys no longer match the service's list.
  for (const [table, wrong, approval] of [
    [boxes, forged, box],
    ['recovery_boxes set note = ? where wallet_id = ?', misleading, note],
    [addresses, '11111111111111111111111111111111', key.addresses.SOL],
  ]) {
    const change = service.db.prepare(`update ${table}`)
    const fresh = device()
    fresh.token = owner.token
    const restore = () => fresh.call('restoreAllV2', { userId, code: recoveryCode })
    change.run(wrong, walletId)
    await expect(restore()).rejects.toThrow('备份无效')
    // Nothing may be saved before all checks have passed. The same device then restores with the
    // valid value, so the failure has no lasting effect.
    expect(fresh.items.size).toBe(0)
    change.run(approval, walletId)
    expect(await restore()).toEqual({ restored: [walletId] })
  }

  const other = device()
  other.token = owner.token
  // The entry has the right form and place but another secret, so a restore would destroy keys
  // that may exist only here.
  const foreign = JSON.stringify({ ...key, secret: 'b3RoZXI=' })
  other.items.set(item, foreign)
  await expect(other.call('restoreAllV2', { userId, code: recoveryCode })).rejects.toThrow()
  expect(other.items.get(item)).toBe(foreign)
})

test('a new wallet never overwrites existing keys', async () => {
  const owner = device()
  const { userId, walletId } = await signUp(owner, 'again@example.com')
  // A service that was restored from a backup assigns the same IDs again.
  const taken = `share:${userId}:${walletId + 1}`
  owner.items.set(taken, 'the only copy')
  const make = () => owner.call<Created>('createWallet', { userId, hdIndex: 1, label: 'Two' })
  await expect(make()).rejects.toThrow('占用')
  // The refused attempt must not leave an unfinished wallet in the list. The second attempt gets
  // the ID after the occupied one, hence `walletId + 2`.
  expect(service.wallets.of(userId)).toHaveLength(1)
  expect((await make()).walletId).toBe(walletId + 2)
  expect(owner.items.get(taken)).toBe('the only copy')
})

test('the wallets of a deleted account can be restored with the recovery code for some weeks', async () => {
  const owner = device()
  const [address, stranger] = ['regret@example.com', 'stranger@example.com']
  const { recoveryCode: code, walletId } = await signUp(owner, address)
  // Answers the lookup of holdings with an empty list, so deleting the account doesn't depend on
  // real blockchains.
  const holdings = vi.spyOn(service.chains, 'holdings').mockResolvedValue([])
  const { statusCode } = await ask(`${API}/auth/account`, {
    method: 'DELETE',
    headers: { authorization: `Bearer ${owner.token}` },
  })
  holdings.mockRestore()
  expect(statusCode).toBe(200)

  // Signs in again with the address, which creates an account anew, and restores there. The wallet
  // keeps its ID, so the signatures can be checked with the old `walletId`.
  const restore = async (email: string, typed = code) => {
    const fresh = device()
    const account = await fresh.call<Created>('register', { tempToken: await emailProof(email) })
    fresh.token = account.token
    await fresh.call('restoreAllV2', { userId: account.userId, code: typed })
    await signsEverything(fresh, { ...account, walletId })
  }
  // Neither the right code with another address nor the right address with a wrong code is enough.
  // Both give the same error, which doesn't tell what was wrong.
  await expect(restore(stranger)).rejects.toThrow('还没有恢复码')
  await expect(restore(address, 'AAAA')).rejects.toThrow('还没有恢复码')
  await restore(address)
})

test('the service can sign after a restart', async () => {
  // The data directory is all that remains of the service here, so its parts of the keys have to
  // be read from there.
  await service.app.close()
  await startService()
  await signsEverything(phone, account)
})

test("a thief with a stolen session can't replace the backup", async () => {
  const thief = device()
  const { pubkey } = await thief.call<{ pubkey: string }>('genRecoveryCode')
  // Valid base64 but no valid backup. The two paths may refuse it for different reasons, so the
  // test accepts either message.
  const backup = { box: 'AAAA', note: 'AAAA', signature: 'AAAA' }
  const boxes = [{ walletId: account.walletId, ...backup }]
  for (const path of ['/recovery/boxes', '/recovery/next-boxes']) {
    const stored = api(path, { publicKey: pubkey, boxes }, phone.token)
    await expect(stored).rejects.toThrow(/已经有另一个恢复码|钱包备份无效/)
  }
  // An e-mail code for signing in isn't sufficient either.
  const signIn = { tempToken: await emailProof(email), pubkey }
  const rotated = api('/recovery/pubkey/rotate', signIn, phone.token)
  await expect(rotated).rejects.toThrow('验证已过期')
})

test('a device link transfers the keys end-to-end encrypted', async () => {
  const { userId } = account
  const fresh = device()
  fresh.token = phone.token
  type Link = { sessionId: string; receiverPub: string; sasSalt: string; sas: string }
  const link = await fresh.call<Link>('deviceLinkStartReceive', { userId })
  // Both devices calculate the short code from the link's data, so users can compare the two
  // screens. Receiving before anything was sent reports `waiting` instead of failing.
  expect(await phone.call('deviceLinkComputeSas', link)).toEqual({ sas: link.sas })
  expect(await fresh.call('deviceLinkReceive', { userId, ...link })).toEqual({ state: 'waiting' })

  const reachable = globalThis.fetch
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url, request) => {
    const answer = await reachable(url, request)
    // Loses the answer to the first POST only, after the service has processed it. The sender
    // tries again, and the transfer must still succeed.
    if (request?.method !== 'POST') return answer
    vi.restoreAllMocks()
    throw new TypeError('connection lost')
  })
  const trusted = [[`0x${'5'.repeat(40)}`, 'Mum']]
  expect(await phone.call('deviceLinkSend', { userId, ...link, trusted })).toEqual({ sent: 1 })
  const relayed = await api<{ payload: string }>(
    `/device-link/${link.sessionId}`,
    null,
    phone.token,
  )
  // Reads the payload as the service sees it. `latin1` turns each byte into one character, so the
  // search would find the stored text of the secret anywhere in the decoded data.
  const { secret } = JSON.parse(String(phone.items.get(`share:${userId}:${account.walletId}`)))
  expect(Buffer.from(relayed.payload, 'base64').toString('latin1')).not.toContain(secret)

  expect(await fresh.call('deviceLinkReceive', { userId, ...link })).toEqual({
    state: 'done',
    restored: [account.walletId],
    trusted,
  })
  await signsEverything(fresh, account)
})

test("a thief who films the QR code can't send wallets or trusted addresses", async () => {
  const [owner, thief, fresh] = [device(), device(), device()]
  const { userId, walletId } = await signUp(owner, 'filmed@example.com')
  const added = await owner.call<Created>('createWallet', { userId, hdIndex: 1, label: 'Two' })
  thief.token = fresh.token = owner.token
  const item = `share:${userId}:${added.walletId}`
  // The thief has a session and the keys of the second wallet, but not those of the first one.
  // Having one of the account's keys must not be enough to send.
  thief.items.set(item, owner.items.get(item) ?? '')
  // Each call starts a new link and lets the given device answer it. Thief and owner thus do
  // exactly the same, and only their keys differ.
  const link = async (sender: Device) => {
    const code = await fresh.call<object>('deviceLinkStartReceive', { userId })
    const trusted = [[`0x${'6'.repeat(40)}`, 'Mum']]
    await sender.call('deviceLinkSend', { userId, ...code, trusted })
    return fresh.call('deviceLinkReceive', { userId, ...code })
  }
  await expect(link(thief)).rejects.toThrow('钱包备份无效')
  expect(fresh.items.has(item)).toBe(false)
  expect(await link(owner)).toMatchObject({ restored: [walletId, added.walletId] })
})

test("a passkey alone doesn't sign in", async () => {
  const lost = device()
  const stored = await lost.call<Created>('register', { tempToken: await emailProof(email) })
  lost.token = stored.token
  // Has the session but never registered, so there is no passkey on this device to sign in with.
  const codeOnly = device()
  codeOnly.token = lost.token
  await expect(codeOnly.call('login')).rejects.toMatchObject({ code: 'NO_LOCAL_PASSKEY' })

  const { list } = await api<{ list: { id: number }[] }>('/devices', null, lost.token)
  // The shared phone removes the device from the account. The passkey still exists on the removed
  // device, but the service no longer accepts it.
  await ask(`${API}/devices/${list[0]?.id}`, {
    method: 'DELETE',
    headers: { authorization: `Bearer ${phone.token}` },
  })
  await expect(lost.call('login')).rejects.toThrow('登录已失效')
  const tempToken = await emailProof(email, 'recovery_reset')
  await expect(lost.call('register', { tempToken })).rejects.toThrow('验证已过期')
  // A new e-mail code for signing in brings the removed device back into the same account.
  const back = await lost.call<Created>('register', { tempToken: await emailProof(email) })
  expect(back.userId).toBe(account.userId)
})

test("only the owner's devices can create a passkey, and the owner is notified", async () => {
  const [owner, other] = [device(), device()]
  const { userId, recoveryCode } = await signUp(owner, 'passkeys@example.com')
  other.token = owner.token
  const news = async () => {
    const { list } = await api<{ list: { kind: string }[] }>('/notifications', null, owner.token)
    return list.filter(({ kind }) => kind === 'security.passkey').length
  }
  // A session alone isn't enough to create a passkey, and the failed attempt causes no message.
  // After the restore, the device has the wallet's keys and may create one, which the owner is
  // told once.
  await expect(other.call('login')).rejects.toMatchObject({ code: 'NO_LOCAL_PASSKEY' })
  expect(await news()).toBe(0)
  await other.call('restoreAllV2', { userId, code: recoveryCode })
  expect(await other.call('login')).toMatchObject({ userId })
  expect(await news()).toBe(1)

  // A thief with a stolen session adds a wallet and has its key.
  const thief = device()
  const added = await owner.call<Created>('createWallet', { userId, hdIndex: 1, label: 'Two' })
  const item = `share:${userId}:${added.walletId}`
  thief.items.set(item, owner.items.get(item) ?? '')
  thief.token = owner.token
  // The session is older than the wallet whose key the thief holds. Such a key could have been
  // made with the stolen session itself, so it proves nothing.
  await expect(thief.call('login')).rejects.toThrow('重新登录')
  // A thief who signed in later can only have the key of that wallet.
  const again = "update sessions set created_at = datetime('now', '+1 minute') where user_id = ?"
  // Moves the sessions one minute ahead, so that they seem to begin after the second wallet was
  // added. Its key then counts, and the same call succeeds.
  service.db.prepare(again).run(userId)
  expect(await thief.call('login')).toMatchObject({ userId })
})

test("a thief with one stolen code can't replace the owner's passkeys", async () => {
  const phone = device()
  const { userId } = await signUp(phone, 'crowd@example.com')
  // Makes the owner's passkey by far the oldest. A limit that simply keeps the newest ones would
  // drop it.
  service.db.prepare(`update passkeys set created_at = '2020' where user_id = ?`).run(userId)
  const tempToken = await emailProof('crowd@example.com')
  // One token registers all 60 devices. With the owner's passkey there are 61, more than the 50
  // that the service offers below.
  for (let made = 0; made < 60; made += 1) await device().call('register', { tempToken })
  const { passkeys } = await api<{ passkeys: string[] }>('/passkey/options', {}, phone.token)
  expect(passkeys).toHaveLength(50)
  // The owner's passkey still works although many newer ones were added.
  expect(await phone.call('login')).toMatchObject({ userId })
})

test("a passkey response can't be reused", async () => {
  const openedAt = async (token = '') => {
    type Device = { current: boolean; created_at: string }
    const { list } = await api<{ list: Device[] }>('/devices', null, token)
    return list.find(({ current }) => current)?.created_at
  }
  const before = await openedAt(phone.token)
  // The spy has no implementation of its own, so it only records the requests and passes them on.
  const requests = vi.spyOn(globalThis, 'fetch')
  const { token, userId } = await phone.call<Created>('login')
  expect(userId).toBe(account.userId)
  expect(await api('/auth/me', null, token)).toMatchObject({ user: { email, tier: 'passkey' } })
  // `api` doesn't use `fetch`, so the call before isn't recorded. The last recorded request is
  // therefore the final one of the login.
  const [url, request] = requests.mock.lastCall ?? []
  // Repeats the same passkey response under a new idempotency key, so the service can't treat it
  // as a retry and has to judge the response itself.
  const headers = { ...request?.headers, 'idempotency-key': 'another request' }
  expect((await fetch(String(url), { ...request, headers })).status).toBe(400)
  // A thief may have created the passkey, so critical actions need a new e-mail code.
  expect(await openedAt(token)).toBe(before)
})
