import { X509Certificate } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { z } from 'zod'
import { chainRecord, chainTable } from '../src/chains/chainTable'
import { namedNodes } from '../src/chains/namedNodes'
import { isThisMachine } from '../src/platform/isOwnOrigin'

const text = z.string()
const address = z.url({ protocol: /^https?$/ }).transform((url) => url.replace(/\/+$/, ''))
const contract = z.string().regex(/^0x[\da-f]{40}$/i, 'not the address of a contract')
/** Chains on which the app or the key pages need a node. */
const hasNode = (chain: string) =>
  chainRecord(chain)?.family === 'EVM' || /^(BTC|LTC|SOL|SUI|TRX)$/.test(chain)
const nodes = z.string().superRefine((value, { addIssue }) => {
  for (const entry of value.split(/\s+/)) {
    const [chain = '', ...url] = entry.split('=')
    if (!hasNode(chain)) addIssue(`${chain} is not a chain of src/chains/chainTable.ts`)
    else if (address.safeParse(url.join('=')).error) addIssue(`${entry} has no valid URL`)
  }
})

/** The addresses of contracts and programs, by family of chains. */
const CONTRACTS: Record<string, RegExp | undefined> = {
  EVM: /^0x[\da-f]{40}$/i,
  TRX: /^T\w{33}$/,
  SOL: /^\w{32,44}$/,
}

const METHODS = '[\\da-fA-F]{2,}(,[\\da-fA-F]{2,})*'
const PLACE = '\\d+(\\.(\\d+|last))*'
const BRIDGE = `/bridge(/token:${PLACE}/least:${PLACE})?(/to:${PLACE})?`
const FIELDS = `(/(chain|to|token|sent|least|\\d+|0x[\\da-fA-F]+):${PLACE})*`
/** The methods and fields of a router, as docs/swap-routers.md describes. */
const ROUTER_CALLS = new RegExp(`^(/${METHODS}(${BRIDGE}|${FIELDS}))?$`)

/** Contracts by chain or family of chains, such as "ETH=0x… EVM=0x…". `calls` may follow an address. */
const contracts = (calls = /^$/) =>
  z.string().superRefine((value, { addIssue }) => {
    for (const entry of value.split(/\s+/)) {
      const [, chain = '', address = '', rest = ''] = /^(\w+)=(\w+)(.*)$/.exec(entry) ?? []
      const family = chainRecord(chain)?.family ?? chain
      if (!CONTRACTS[family]?.test(address)) addIssue(`${entry} names no contract on a known chain`)
      else if (!calls.test(rest)) addIssue(`"${rest}" can't follow the address ${address}`)
    }
  })

/** The extended key usage "code signing". */
const CODE_SIGNING = '1.3.6.1.5.5.7.3.3'
const MIN_CERTIFICATE_YEARS = 5

/** Installed apps check this certificate. After its end they refuse every update, and can't be repaired. */
const updateCertificate = z.string().superRefine((path, { addIssue }) => {
  try {
    const { keyUsage, validTo } = new X509Certificate(readFileSync(path))
    // Despite its name, the field contains the extended key usage.
    if (!keyUsage?.includes(CODE_SIGNING)) addIssue(`${path} is not for code signing`)
    const minEnd = new Date()
    minEnd.setFullYear(minEnd.getFullYear() + MIN_CERTIFICATE_YEARS)
    if (new Date(validTo) < minEnd) {
      addIssue(`${path} ends within ${MIN_CERTIFICATE_YEARS} years, on ${validTo}`)
    }
  } catch {
    addIssue(`could not read a certificate from ${path}`)
  }
})

type Setting = {
  form: z.ZodType<string>
  /** What doesn't work in a published app without this setting. */
  without?: string
}

/** All settings of a build. docs/publishing.md describes them. */
export const settings = {
  EXPO_PUBLIC_WEB_HOST: { form: address },
  EXPO_PUBLIC_SECOND_WEB_HOST: { form: address },
  EXPO_PUBLIC_PROFILE_HOST: { form: address },
  VITE_NODES: {
    form: nodes,
    without: 'the service simulates all payments, and could hide what they take',
  },
  EXPO_PUBLIC_RPC_PROVIDER_HOST: { form: text },
  EXPO_PUBLIC_RPC_PROVIDER_KEY: { form: text },
  VITE_WALLETCONNECT_RELAY: {
    form: z.url({ protocol: /^wss?$/ }),
    without: 'DApps outside of the app work only if the service has a relay',
  },
  VITE_WALLETCONNECT_PROJECT: { form: text },
  EXPO_PUBLIC_PUSH_PROJECT_ID: { form: z.uuid(), without: 'there are no push notifications' },
  EXPO_PUBLIC_EXCHANGE_HOST: { form: address, without: 'perpetuals show no prices' },
  EXPO_PUBLIC_EXCHANGE_VAULT: { form: contract, without: 'perpetuals accept no deposits' },
  EXPO_PUBLIC_PACKET_VAULT: {
    form: contracts(),
    without: 'red packets can be neither sent nor withdrawn',
  },
  EXPO_PUBLIC_SWAP_ROUTERS: { form: contracts(ROUTER_CALLS), without: 'only swaps on Solana work' },
  EXPO_PUBLIC_SUPPORT_EMAIL: {
    form: z.email(),
    without: 'users write to an address that does not exist',
  },
  EXPO_PUBLIC_ONRAMPER_KEY: { form: text, without: 'users cannot buy coins by card' },
  EXPO_PUBLIC_TELEGRAM_BOT: { form: text, without: 'campaigns cannot check Telegram groups' },
  EXPO_PUBLIC_CHAIN_REGISTRY: { form: address, without: 'chains that users add have no names' },
  EXPO_PUBLIC_LOGO_REPOSITORY: {
    form: address,
    without: 'many coins show a letter instead of a logo',
  },

  UPDATES_URL: { form: address, without: 'updates need the stores' },
  UPDATES_CERTIFICATE: { form: updateCertificate },
  UPDATES_CRITICAL_INDEX: { form: z.string().regex(/^\d+$/, 'not a whole number') },
  GOOGLE_SERVICES_FILE: { form: text, without: 'there are no push notifications on Android' },
  ANDROID_KEYSTORE: {
    form: text,
    without: 'Android builds are signed with the debug key, which stores reject',
  },
  ANDROID_KEYSTORE_PASSWORD: { form: text },
  ANDROID_KEY_ALIAS: { form: text },
} satisfies Record<string, Setting>

type SettingName = keyof typeof settings
export type Settings = Partial<Record<SettingName, string>>

/** The first setting of a pair needs the second one. */
const pairs: [SettingName, SettingName][] = [
  ['UPDATES_URL', 'UPDATES_CERTIFICATE'],
  ['ANDROID_KEYSTORE', 'ANDROID_KEYSTORE_PASSWORD'],
  ['ANDROID_KEYSTORE', 'ANDROID_KEY_ALIAS'],
  ['EXPO_PUBLIC_RPC_PROVIDER_HOST', 'EXPO_PUBLIC_RPC_PROVIDER_KEY'],
]

/** Variables that the build tools set themselves. */
const TOOLS = /^(EXPO_PUBLIC_(SETTINGS|FOLDER|PROJECT_ROOT|USE_RN_FETCH)|VITE_(?!NODE|WALLET).*)$/

/** Reads and normalizes the settings. Fails with a line for each mistake. */
export function readSettings(env: Record<string, string | undefined> = process.env): Settings {
  const mistakes = Object.keys(env)
    .filter((name) => /^(EXPO_PUBLIC|VITE|UPDATES)_/.test(name) && !TOOLS.test(name))
    .filter((name) => !Object.hasOwn(settings, name))
    .map((name) => `${name} is not a setting of docs/publishing.md`)
  const values: Settings = {}
  for (const [name, { form }] of Object.entries<Setting>(settings)) {
    const value = env[name]?.trim()
    if (!value) continue
    const { data, error } = form.safeParse(value)
    if (error) mistakes.push(`${name}: ${error.issues.map(({ message }) => message)}`)
    values[name as SettingName] = data
  }
  for (const [one, other] of pairs) {
    if (env[one]?.trim() && !env[other]?.trim()) mistakes.push(`${one} also needs ${other}`)
  }
  if (mistakes.length > 0) throw new Error(`The settings have mistakes:\n${mistakes.join('\n')}`)
  return values
}

/** The settings that may be part of the app. Anybody can read them there. */
export const forApp = (values: Settings): Settings =>
  Object.fromEntries(Object.entries(values).filter(([name]) => /^(EXPO_PUBLIC|VITE)_/.test(name)))

/** Returns a line for each thing that won't work in a published app. */
export function missingIn(values: Settings): string[] {
  const { EXPO_PUBLIC_WEB_HOST: host, VITE_NODES } = values
  if (!host || isThisMachine(host)) return []
  const missing = Object.entries<Setting>(settings).flatMap(([name, { without }]) =>
    without && !values[name as SettingName] ? [`${name} is missing: ${without}`] : [],
  )
  const named = namedNodes(VITE_NODES)
  const others = chainTable.filter(
    ({ key, hasEnded }) => hasNode(key) && !hasEnded && !named.has(key),
  )
  if (!VITE_NODES || !others.length) return missing
  return [...missing, `VITE_NODES has no node for: ${others.map(({ key }) => key).join(', ')}`]
}
