/**
 * Addresses that differ between deployments. The browser build talks to the origin that served it;
 * a phone build names its service with EXPO_PUBLIC_WEB_HOST.
 */
export const webHost: string =
  process.env.EXPO_PUBLIC_WEB_HOST ??
  // Phones have a location too while they are developed: that of the scripts.
  (process.env.EXPO_OS === 'web' ? location.origin : 'http://localhost:8080')

/** A further web host of the product; its links open inside the app. */
export const secondWebHost: string = process.env.EXPO_PUBLIC_SECOND_WEB_HOST ?? webHost

/** The host of the profile links that users share outside the app. */
export const profileHost: string = process.env.EXPO_PUBLIC_PROFILE_HOST ?? webHost

/** Base of the chain nodes. The local service runs one of every kind. */
export const nodeHost: string = process.env.EXPO_PUBLIC_NODE_HOST ?? `${webHost}/chain`

export const nodes = {
  evm: (chainKey: string) => `${nodeHost}/evm/${chainKey}`,
  tron: `${nodeHost}/tron`,
  solana: `${nodeHost}/sol`,
  /** Asked when the first does not answer. The local service has one node only. */
  secondSolana: process.env.EXPO_PUBLIC_SECOND_SOLANA_NODE ?? `${nodeHost}/sol`,
  sui: `${nodeHost}/sui`,
  /** An Esplora-style API that also answers /v1/fees/recommended. */
  bitcoin: `${nodeHost}/btc`,
  litecoin: `${nodeHost}/ltc`,
}

/** The partner exchange for perpetual futures. The local service runs one. */
export const exchangeHost: string = process.env.EXPO_PUBLIC_EXCHANGE_HOST ?? `${webHost}/exchange`

/**
 * Everybody has the keys behind what stands on the local chains, and could put something else in the same
 * place on others. So a build with an online service trusts nothing but what it names itself.
 */
const onlyHere = (value: string) =>
  /^(localhost|127\.0\.0\.1)$/.test(new URL(webHost).hostname) ? value : ''

/**
 * The contract on Arbitrum that holds the exchange's deposits. Built in, so that whoever answers in the
 * exchange's name can send them nowhere else.
 */
export const exchangeVault: string =
  process.env.EXPO_PUBLIC_EXCHANGE_VAULT ?? onlyHere('0x8BdD89Cc5B5e60F6A19ccfa17020d5E235d36f2C')

/**
 * Who may take what a swap pays, by chain or family of chains. CONTRIBUTING.md tells how it is written.
 */
export const swapRouters: string =
  process.env.EXPO_PUBLIC_SWAP_ROUTERS ??
  onlyHere(`
    EVM=0x588205AEbC10c085481cD30B76578a64D3ad3056/a5c4c448/to:6/token:4/least:5
    EVM=0x588205AEbC10c085481cD30B76578a64D3ad3056/3fdac3e8/chain:3/to:4/token:5/least:6
    TRX=TR4u5PPRq493TYWD4xfhLKzQL2kWA1UaNX/3fdac3e8/chain:3/to:4/token:5/least:6
    SOL=8mGd1UmMVJ7QgVP9gj4WWewv6c4HeCKfo9XLP7UWSRZr/01/chain:41.32/to:73.32/token:105.32/least:137.32`)

/** The project under which the push service issues this app's device tokens: a UUID. */
export const pushProjectId: string = process.env.EXPO_PUBLIC_PUSH_PROJECT_ID ?? ''

/** Where links to Telegram and X lead. The local service has pages that stand in for the two. */
export const telegramHost: string =
  process.env.EXPO_PUBLIC_TELEGRAM_HOST ?? `${webHost}/social/telegram`
export const xHost: string = process.env.EXPO_PUBLIC_X_HOST ?? `${webHost}/social/x`

/** The bot that checks memberships, without its "@". */
export const telegramBot: string = process.env.EXPO_PUBLIC_TELEGRAM_BOT ?? 'ZelvianBot'
