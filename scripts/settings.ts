import { z } from 'zod'
import { chainRecord } from '../src/chains/chainTable'
import { isThisMachine } from '../src/platform/isOwnOrigin'

const text = z.string()
const address = z.url({ protocol: /^https?$/ }).transform((given) => given.replace(/\/+$/, ''))
const contract = z.string().regex(/^0x[\da-f]{40}$/i, 'no address of a contract')
/** All that the app or the key pages ask a node of. */
const hasNode = (chain: string) =>
  chainRecord(chain)?.family === 'EVM' || /^(BTC|LTC|SOL|SUI|TRX)$/.test(chain)
const nodes = z.string().superRefine((value, { addIssue }) => {
  for (const entry of value.split(/\s+/)) {
    const [chain = '', ...at] = entry.split('=')
    if (!hasNode(chain)) addIssue(`${chain} is none of the chains in src/chains/chainTable.ts`)
    else if (address.safeParse(at.join('=')).error) addIssue(`${entry} has no address of a node`)
  }
})

/** A contract or program, and where they are named its methods with what their calls say. */
const ROUTER =
  /^\w+=\w{30,}(\/[\da-f]{2,}(,[\da-f]{2,})*(\/(chain|to|token|sent|least|\d+|0x[\da-f]+):\d+(\.(\d+|last))*)*)?$/i
const routers = z.string().superRefine((value, { addIssue }) => {
  for (const entry of value.split(/\s+/)) {
    if (!ROUTER.test(entry)) addIssue(`${entry} is not written as CONTRIBUTING.md tells`)
  }
})

const contracts = z
  .string()
  .regex(/^\w+=\w{30,}(\s+\w+=\w{30,})*$/, 'is not written as "ETH=0x… BSC=0x…"')

type Setting = {
  form: z.ZodType<string>
  /** What a published app has to do without while this is missing. Absent for what is nobody's loss. */
  without?: string
}

/** Everything that can be set for a build. README.md tells what for. */
export const settings = {
  EXPO_PUBLIC_WEB_HOST: { form: address },
  EXPO_PUBLIC_SECOND_WEB_HOST: { form: address },
  EXPO_PUBLIC_PROFILE_HOST: { form: address },
  VITE_NODES: {
    form: nodes,
    without: 'all chains are asked at the service, which could then hide what a payment takes',
  },
  EXPO_PUBLIC_RPC_PROVIDER_HOST: { form: text },
  EXPO_PUBLIC_RPC_PROVIDER_KEY: { form: text },
  VITE_WALLETCONNECT_RELAY: {
    form: z.url({ protocol: /^wss?$/ }),
    without: 'outside DApps are reached through the service, if it has a relay',
  },
  VITE_WALLETCONNECT_PROJECT: { form: text },
  EXPO_PUBLIC_PUSH_PROJECT_ID: { form: z.uuid(), without: 'nobody is notified' },
  EXPO_PUBLIC_EXCHANGE_HOST: { form: address, without: 'perpetuals show no prices' },
  EXPO_PUBLIC_EXCHANGE_VAULT: { form: contract, without: 'perpetuals take no deposits' },
  EXPO_PUBLIC_PACKET_VAULT: {
    form: contracts,
    without: 'red packets can be neither sent nor withdrawn',
  },
  EXPO_PUBLIC_SWAP_ROUTERS: { form: routers, without: 'only swaps on Solana work' },
  EXPO_PUBLIC_SUPPORT_EMAIL: { form: z.email(), without: 'users write to an address of nobody' },
  EXPO_PUBLIC_ONRAMPER_KEY: { form: text, without: 'nobody can buy coins with a card' },
  EXPO_PUBLIC_TELEGRAM_BOT: { form: text, without: 'campaigns cannot check Telegram groups' },
  EXPO_PUBLIC_CHAIN_REGISTRY: { form: address, without: 'chains that users add have no names' },
  EXPO_PUBLIC_LOGO_REPOSITORY: { form: address, without: 'many coins show a letter for a logo' },

  UPDATES_URL: { form: address, without: 'new code reaches users through the stores alone' },
  UPDATES_CERTIFICATE: { form: text },
  UPDATES_CRITICAL_INDEX: { form: z.string().regex(/^\d+$/, 'not a whole number') },
  GOOGLE_SERVICES_FILE: { form: text, without: 'nobody is notified on Android' },
  ANDROID_KEYSTORE: {
    form: text,
    without: 'Android builds have the debug key, which no store takes',
  },
  ANDROID_KEYSTORE_PASSWORD: { form: text },
  ANDROID_KEY_ALIAS: { form: text },
} satisfies Record<string, Setting>

type SettingName = keyof typeof settings
export type Settings = Partial<Record<SettingName, string>>

/** What must stand beside what. */
const pairs: [SettingName, SettingName][] = [
  ['UPDATES_URL', 'UPDATES_CERTIFICATE'],
  ['ANDROID_KEYSTORE', 'ANDROID_KEYSTORE_PASSWORD'],
  ['ANDROID_KEYSTORE', 'ANDROID_KEY_ALIAS'],
  ['EXPO_PUBLIC_RPC_PROVIDER_HOST', 'EXPO_PUBLIC_RPC_PROVIDER_KEY'],
]

/** Names that the tools of the build give themselves. */
const TOOLS = /^(EXPO_PUBLIC_(SETTINGS|FOLDER|PROJECT_ROOT|USE_RN_FETCH)|VITE_(?!NODE|WALLET).*)$/

/** Reads what was set, in one spelling. Fails with a line for each mistake. */
export function readSettings(env: Record<string, string | undefined> = process.env): Settings {
  const mistakes = Object.keys(env)
    .filter((name) => /^(EXPO_PUBLIC|VITE|UPDATES)_/.test(name) && !TOOLS.test(name))
    .filter((name) => !Object.hasOwn(settings, name))
    .map((name) => `${name} is no setting; README.md has them all`)
  const given: Settings = {}
  for (const [name, { form }] of Object.entries<Setting>(settings)) {
    const value = env[name]?.trim()
    if (!value) continue
    const { data, error } = form.safeParse(value)
    if (error) mistakes.push(`${name}: ${error.issues.map(({ message }) => message)}`)
    given[name as SettingName] = data
  }
  for (const [one, other] of pairs) {
    if (given[one] && !given[other]) mistakes.push(`${one} needs ${other} beside it`)
  }
  if (mistakes.length > 0) throw new Error(`The settings have mistakes:\n${mistakes.join('\n')}`)
  return given
}

/** What the app may know: whoever has it can read all that is inside. */
export const forApp = (given: Settings): Settings =>
  Object.fromEntries(Object.entries(given).filter(([name]) => /^(EXPO_PUBLIC|VITE)_/.test(name)))

/** What will not work in a published app, a line each. */
export function missingIn(given: Settings): string[] {
  const { EXPO_PUBLIC_WEB_HOST: host } = given
  if (!host || isThisMachine(host)) return []
  return Object.entries<Setting>(settings).flatMap(([name, { without }]) =>
    without && !given[name as SettingName] ? [`${name} is missing: ${without}`] : [],
  )
}
