/*
 * Runs the bundled page scripts from scripts.json against a fake window and checks what crosses
 * the bridge. openPage evaluates a script and passes its bridge requests to an answer function,
 * while replies to commands collect in posted. The passkey test takes its answers from device and
 * goes through creation and use, with and without a hardware key store. The command test calls
 * __vxMpcHandle, and the DER table calls the source module directly. One test compares the stored
 * bundle with a new build, so a changed source fails here until scripts.json is written again.
 */
import { readFileSync } from 'node:fs'
import { p256 } from '@noble/curves/nist.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { decode } from 'cbor-x'
import { expect, test } from 'vitest'
import { KeyPageError } from '../../../../workers/failures'
import { wait } from '../../../platform/durations'
import { buildScripts } from './buildScripts'
import { derSignature, fromBase64, toBase64, toBase64Url } from './credentialFormats'
import scripts from './scripts.json'

/**
 * What key holds depends on op: the storage key, the reason for bio, or the credential ID for
 * hwgen and hwsign.
 */
type Ask = { id: string; op: string; key: string; value: string }

/** A page with the installed scripts, and a fake app that answers its requests. */
function openPage(script: string, answer: (ask: Ask) => unknown) {
  // Holds what isn't a bridge request, here the answers to commands.
  const posted: Record<string, unknown>[] = []
  // biome-ignore lint/suspicious/noExplicitAny: the scripts put their own globals on it
  const page: Record<string, any> = {
    crypto,
    location: { origin: 'https://host.test' },
    navigator: {},
    ReactNativeWebView: {
      postMessage(text: string) {
        const message = JSON.parse(text)
        if (message.kind !== 'bridge') return posted.push(message)
        // Calling answer inside the chain turns its throw into a rejection, which reaches the page
        // as a failed request with the error's message.
        return Promise.resolve()
          .then(() => answer(message))
          .then(
            (value) => page.__VX_BRIDGE_RESOLVE__(message.id, true, value),
            (error) => page.__VX_BRIDGE_RESOLVE__(message.id, false, error.message),
          )
      },
    },
  }
  // The parameter stands in for the global window, so each call has a page of its own. Other free
  // names still resolve to the test's globals.
  new Function('window', script)(page)
  return { page, posted }
}

test('scripts.json is up to date with its sources', async () => {
  const stored = readFileSync(new URL('./scripts.json', import.meta.url), 'utf8')
  // The texts must match exactly, including the line break that buildScripts puts at the end.
  expect(stored, 'run npx tsx src/account/keys/page/buildScripts.ts').toBe(await buildScripts())
})

/** The secure store, the prompt and, in the second case, a hardware key store. */
function device({ chip }: { chip: boolean }) {
  const items = new Map<string, string>()
  // Secret keys by credential ID. The page receives only the public key and signatures.
  const chipKeys = new Map<string, Uint8Array>()
  // refuse is read at each prompt, so a test can switch it midway.
  const state = { items, prompts: [] as string[], refuse: false }
  const answer = ({ op, key, value }: Ask) => {
    if (op === 'get') return items.get(key) ?? null
    if (op === 'set') return void items.set(key, value)
    if (op === 'bio') {
      // Recorded before a refusal, so refused prompts count too.
      state.prompts.push(key)
      if (state.refuse) throw new Error('user_cancel')
      return 'ok'
    }
    // Without a chip, hwgen fails and the passkey has to work with a key behind the bio prompt.
    if (!chip) throw new Error('no hardware key store')
    if (op === 'hwgen') {
      const { secretKey } = p256.keygen()
      chipKeys.set(key, secretKey)
      // The uncompressed form has 65 bytes: a 4, then x and y.
      return toBase64(p256.getPublicKey(secretKey, false))
    }
    const secret = chipKeys.get(key) as Uint8Array
    return toBase64(p256.sign(fromBase64(value), secret, { format: 'der' }))
  }
  return { state, answer }
}

test.each([{ chip: false }, { chip: true }])(
  'a passkey verifies like any other, %o',
  async (kind) => {
    const { state, answer } = device(kind)
    const { page } = openPage(scripts.threshold, answer)
    const { credentials } = page.navigator
    // In base64 these bytes are "+/8B", with both characters that base64url replaces. The client
    // data below must therefore contain "-_8B".
    const challenge = new Uint8Array([251, 255, 1])

    const created = await credentials.create({ publicKey: { rp: { id: 'host.test' }, challenge } })
    const { fmt, attStmt, authData } = decode(new Uint8Array(created.response.attestationObject))
    const rpIdHash = Buffer.from(sha256(Buffer.from('host.test')))
    // The parts are the RP ID hash, flags, counter, AAGUID, ID length, ID and COSE key. The key
    // takes 7 + 2 * (3 + 32) = 77 bytes. The total of 164 fits the single length byte that
    // attestation writes.
    expect([fmt, attStmt, authData.length]).toEqual(['none', {}, 32 + 1 + 4 + 16 + 2 + 32 + 77])
    expect(Buffer.from(authData.slice(0, 32))).toEqual(rpIdHash)
    // 0x45 means user present (1), user verified (4) and credential data included (0x40). The 21
    // zeros are the counter (4), the AAGUID (16) and the high byte of the ID length.
    expect([...authData.slice(32, 55)]).toEqual([0x45, ...Array(21).fill(0), 32])
    expect(toBase64Url(authData.slice(55, 87))).toBe(created.id)
    const cose = decode(authData.slice(87))
    expect([cose[1], cose[3], cose[-1]]).toEqual([2, -7, 1])
    // Rebuilds the point from the published x and y, so the signature below is checked with the
    // key that a server would have stored.
    const publicKey = Uint8Array.of(4, ...cose[-2], ...cose[-3])

    // The first ID belongs to no passkey here. The page has to pass over it and find the second.
    const allowCredentials = [{ id: new Uint8Array(32) }, { id: created.rawId }]
    const request = { publicKey: { rpId: 'host.test', challenge, allowCredentials } }
    const { response, id } = await credentials.get(request)
    expect(id).toBe(created.id)
    expect(JSON.parse(Buffer.from(response.clientDataJSON).toString())).toEqual({
      type: 'webauthn.get',
      challenge: '-_8B',
      origin: 'https://host.test',
      crossOrigin: false,
    })
    const data = new Uint8Array(response.authenticatorData)
    // No credential data follows this time, so the flags drop from 0x45 to 0x05 and the four
    // counter bytes come last.
    expect([...data.slice(32)]).toEqual([0x05, 0, 0, 0, 0])
    // WebAuthn signs the authenticator data followed by the hash of the client data, in this
    // order.
    const signed = Buffer.concat([data, sha256(new Uint8Array(response.clientDataJSON))])
    const signature = new Uint8Array(response.signature)
    // Web Crypto doesn't bring s into the lower half, so a strict lowS check would reject about
    // half of the valid signatures.
    expect(p256.verify(signature, signed, publicKey, { format: 'der', lowS: false })).toBe(true)

    // The hardware key store shows its own prompt. Other keys are used only after the device's prompt.
    expect(state.prompts).toHaveLength(kind.chip ? 0 : 1)
    // Set only after the prompts were counted. With a chip it changes nothing, as no bio request
    // is sent.
    state.refuse = true
    if (!kind.chip) {
      await expect(credentials.get(request)).rejects.toMatchObject({
        name: 'NotAllowedError',
        message: 'user_cancel',
      })
    }
    const strangers = {
      publicKey: { ...request.publicKey, allowCredentials: allowCredentials.slice(0, 1) },
    }
    // The device still refuses prompts here, so this message shows that the search for a key fails
    // before the user is asked.
    await expect(credentials.get(strangers)).rejects.toThrow('no matching credential')
  },
)

// In the second row, 0x80 has its top bit set and gets a zero byte (02020080), while a zero keeps
// one digit (020100). That makes 4 + 3 = 7 bytes after 3007. In the third, r grows to 33 bytes
// (0x21) and the body to 35 + 4 = 39 (0x27).
test.each([
  ['01', '7f', '3006' + '020101' + '02017f'],
  ['80', '00', '3007' + '02020080' + '020100'],
  [`ff${'00'.repeat(31)}`, '0080', `3027022100ff${'00'.repeat(31)}02020080`],
])('r %s and s %s in DER', (r, s, der) => {
  // Padding to 64 hex digits makes r and s 32 bytes each, where derSignature splits them.
  const raw = Buffer.from(r.padStart(64, '0') + s.padStart(64, '0'), 'hex')
  expect(Buffer.from(derSignature(new Uint8Array(raw))).toString('hex')).toBe(der)
})

test('the page responds to every valid command', async () => {
  const { page, posted } = openPage(scripts.privateKey, () => null)
  page.__vxMpcHost = {
    works: async (args: unknown) => args,
    throws: () => {
      throw new KeyPageError('FEE_ROSE', '不行', { fee: 2 })
    },
  }
  const call = (id: string, cmd: string) => page.__vxMpcHandle(JSON.stringify({ id, cmd, args: 7 }))
  // Has no ID to respond to, so it must leave no entry in posted.
  page.__vxMpcHandle('no json')
  call('p1', 'throws')
  call('p2', 'works')
  // Every object inherits toString, but it isn't a key of the host, so it must count as unknown.
  call('p3', 'toString')
  await wait(0)
  // Sorted by ID because the unknown command is answered at once, before the handlers of p1 and p2
  // have run.
  expect(posted.sort((a, b) => String(a.id).localeCompare(String(b.id)))).toEqual([
    {
      kind: 'mpc',
      id: 'p1',
      ok: false,
      payload: { message: '不行', code: 'FEE_ROSE', facts: { fee: 2 } },
    },
    { kind: 'mpc', id: 'p2', ok: true, payload: 7 },
    { kind: 'mpc', id: 'p3', ok: false, payload: 'unknown cmd: toString' },
  ])
  expect(page.__VX_NATIVE_HWAUTH__).toBeUndefined()
})
