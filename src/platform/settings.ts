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
 * The contract on Arbitrum that holds the exchange's deposits. Built in, so that whoever answers in the
 * exchange's name can send them nowhere else.
 */
export const exchangeVault: string =
  process.env.EXPO_PUBLIC_EXCHANGE_VAULT ?? '0x8BdD89Cc5B5e60F6A19ccfa17020d5E235d36f2C'

/** The project under which the push service issues this app's device tokens: a UUID. */
export const pushProjectId: string = process.env.EXPO_PUBLIC_PUSH_PROJECT_ID ?? ''

/** Where links to Telegram and X lead. The local service has pages that stand in for the two. */
export const telegramHost: string =
  process.env.EXPO_PUBLIC_TELEGRAM_HOST ?? `${webHost}/social/telegram`
export const xHost: string = process.env.EXPO_PUBLIC_X_HOST ?? `${webHost}/social/x`

/** The bot that checks memberships, without its "@". */
export const telegramBot: string = process.env.EXPO_PUBLIC_TELEGRAM_BOT ?? 'ZelvianBot'
