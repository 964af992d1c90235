import { base64urlnopad } from '@scure/base'
import { KeyPageError } from '../failures'
import { keystore, post } from '../host'
import { callService } from '../service'
import { notConfirmed } from '../signing/authenticateOwner'
import { signStatement } from './deviceKey'
import { readDeviceKey, thresholdWallets } from './deviceKeys'

export type Account = { token: string; userId: number }

type Options = { email: string; userId: number | null; challenge: string; passkeys: string[] }

const bytes = (text: string) => Uint8Array.from(base64urlnopad.decode(text))
const text = (data: ArrayBuffer | Uint8Array) =>
  base64urlnopad.encode(new Uint8Array(data as ArrayBuffer))

/** The app covers the screen while the device asks for a fingerprint or face. */
async function withPrompt<Result>(prompt: () => Promise<Result>): Promise<Result> {
  post({ kind: 'ui', show: true })
  try {
    return await prompt()
  } finally {
    post({ kind: 'ui', show: false })
  }
}

async function hasPasskeyHere(passkeys: string[]): Promise<boolean> {
  const records = await Promise.all(passkeys.map((id) => keystore.get(`cred:${id}`)))
  return records.some(Boolean)
}

/** Uses a proven e-mail address, or the signed-in account. */
const fetchOptions = (proof: { tempToken?: string } = {}) =>
  callService<Options>('/passkey/options', { body: proof })

/**
 * Signs in again with a passkey of this device. Creates a missing one if the device has a wallet key of
 * the account.
 */
export async function login(): Promise<Account> {
  const options = await fetchOptions()
  if (await hasPasskeyHere(options.passkeys)) return signIn(options)
  const wallet = await walletProof(options)
  // Without this proof, the service would refuse the passkey and warn the user about a thief.
  if (!wallet) throw new KeyPageError('NO_LOCAL_PASSKEY', '请先恢复钱包') // not shown
  await create(options, { deviceName: 'Zelvian Wallet', wallet })
  return signIn(await fetchOptions())
}

async function signIn({ challenge, passkeys }: Options): Promise<Account> {
  const credential = (await withPrompt(() =>
    navigator.credentials.get({
      publicKey: {
        challenge: bytes(challenge),
        rpId: location.hostname,
        allowCredentials: passkeys.map((id) => ({ type: 'public-key', id: bytes(id) })),
        userVerification: 'required',
      },
    }),
  ).catch((failure) => {
    throw failure.name === 'NotAllowedError' ? notConfirmed(failure) : failure
  })) as PublicKeyCredential
  const response = credential.response as AuthenticatorAssertionResponse
  return callService('/passkey/login', {
    body: {
      id: credential.id,
      clientData: text(response.clientDataJSON),
      authenticatorData: text(response.authenticatorData),
      signature: text(response.signature),
    },
  })
}

type DeviceProof = { deviceName?: string; wallet?: { id: number; proof: string } }

async function create(options: Options, extras: DeviceProof = {}) {
  const credential = (await withPrompt(() =>
    navigator.credentials.create({
      publicKey: {
        challenge: bytes(options.challenge),
        rp: { id: location.hostname, name: 'Zelvian' },
        user: {
          id: new TextEncoder().encode(options.email).slice(0, 64),
          name: options.email,
          displayName: options.email,
        },
        pubKeyCredParams: [{ type: 'public-key', alg: -7 }],
        authenticatorSelection: { userVerification: 'required', residentKey: 'preferred' },
      },
    }),
  )) as PublicKeyCredential
  const response = credential.response as AuthenticatorAttestationResponse
  return callService<Account>('/passkey/create', {
    body: {
      id: credential.id,
      clientData: text(response.clientDataJSON),
      authenticatorData: text(response.getAuthenticatorData()),
      ...extras,
    },
  })
}

/** Signs in with a proven e-mail address, and creates a passkey on this device if necessary. */
export async function register({ tempToken }: { tempToken: string }): Promise<Account> {
  const options = await fetchOptions({ tempToken })
  return (await hasPasskeyHere(options.passkeys)) ? signIn(options) : create(options)
}

/**
 * Proves that the device has one of the account's wallet keys. A session isn't sufficient to create a
 * passkey.
 */
async function walletProof({ userId, challenge }: Options) {
  for (const { id } of await thresholdWallets()) {
    const key = await readDeviceKey(Number(userId), id)
    if (key) return { id, proof: signStatement(key, 'passkey', challenge) }
  }
  return undefined
}
