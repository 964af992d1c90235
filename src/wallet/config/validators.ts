/*
 * Decides which values from the service may replace built-in ones. Small checks are combined by
 * `list`, `table` and `fields` into one rule for each top-level key, and `mergeConfig` applies
 * them key by key. A rule only answers yes or no and repairs nothing, so one bad nested entry
 * refuses the whole value of its key and the built-in value stays. Each check tests the type
 * before it uses the value, since the input can be anything.
 */
import { type ClientConfig, DEFAULT_CLIENT_CONFIG, RISK_FLAGS } from './defaults'

type Rule = (value: unknown) => boolean

const text: Rule = (value) => typeof value === 'string'
const nonEmptyText: Rule = (value) => typeof value === 'string' && value !== ''
const flag: Rule = (value) => typeof value === 'boolean'

/**
 * The patterns must not have the `g` flag: `test` would then remember its position between calls,
 * and the same text could pass once and fail the next time.
 */
const matches =
  (form: RegExp): Rule =>
  (value) =>
    typeof value === 'string' && form.test(value)

const https = matches(/^https:\/\/\S+$/)
/**
 * Lower case only, like the keys of `selectorNames`: '0xa9059cbb' passes, '0xA9059CBB' doesn't.
 */
const selector = matches(/^0x[0-9a-f]{8}$/)

const oneOf =
  (...allowed: readonly unknown[]): Rule =>
  (value) =>
    allowed.includes(value)

/**
 * Both ends are included. The type test keeps out texts such as '5', which the comparisons would
 * convert, and NaN fails because every comparison with it is false.
 */
const between =
  (min: number, max: number): Rule =>
  (value) =>
    typeof value === 'number' && value >= min && value <= max

/**
 * There is no upper limit here, so infinity has to be excluded explicitly. Zero fails.
 */
const positive: Rule = (value) => typeof value === 'number' && Number.isFinite(value) && value > 0

const whole =
  (min: number, max: number): Rule =>
  (value) =>
    Number.isInteger(value) && between(min, max)(value)

/**
 * `every` is true for an empty array, so only `min` can demand an entry. By default an empty list
 * passes.
 */
const list =
  (entry: Rule, min = 0, max = Number.POSITIVE_INFINITY): Rule =>
  (value) =>
    Array.isArray(value) && value.length >= min && value.length <= max && value.every(entry)

/**
 * `typeof` also gives 'object' for null and for arrays, so both are excluded by hand.
 */
const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * For objects with free keys. An empty object passes, and the default key rule accepts any key.
 */
const table =
  (entry: Rule, key: Rule = text): Rule =>
  (value) =>
    isRecord(value) && Object.entries(value).every(([name, held]) => key(name) && entry(held))

/**
 * For objects with fixed keys. A missing field is read as undefined and fails its rule: a
 * `minSend` row without `nativeOnly` refuses the whole table. Extra fields are not checked and
 * stay in the value.
 */
const fields =
  (rules: Record<string, Rule>): Rule =>
  (value) =>
    isRecord(value) && Object.entries(rules).every(([name, rule]) => rule(value[name]))

const amount = between(0, 1e12)
const gasAmounts = table(between(0, 1e9))
const earnChain = oneOf('ETH', 'BASE', 'BSC')

/**
 * Built from the names in the defaults, so a new link gets its https rule without a change here.
 * `onramperKey` is no link and only has to be text. The service has to send all of the names,
 * since `fields` refuses a value that lacks one.
 */
const urlRules = Object.keys(DEFAULT_CLIENT_CONFIG.urls).map((name) => [
  name,
  name === 'onramperKey' ? text : https,
])

/** Whether a value from the service may replace the built-in one of its key. */
export const VALID: { [Key in keyof ClientConfig]: Rule } = {
  knownSpenders: table(text, matches(/^0x[0-9a-f]{40}$/i)),
  trustedHosts: list(matches(/^[a-z0-9.-]*\.[a-z]{2,}$/), 0, 100),
  approvalRules: fields({
    unlimitedMinPow2: whole(64, 255),
    longExpiryDays: between(1, 3650),
    ackRequired: list(oneOf(...RISK_FLAGS)),
  }),
  selectorNames: table(text, selector),
  amountFirstSelectors: list(selector, 0, 200),
  dappCategories: list(nonEmptyText, 1, 30),
  evmRpc: table(list(https, 1)),
  earn: fields({
    aaveChains: list(earnChain),
    vaultsChains: list(nonEmptyText, 0, 20),
    stables: list(nonEmptyText, 0, 60),
    protoDomain: table(text),
  }),
  airdropJoint: fields({
    codes: list(nonEmptyText, 0, 50),
    // Null is accepted first because `amount` takes only numbers.
    pool: (value) => value === null || amount(value),
  }),
  gasPack: fields({ rechargeChains: list(nonEmptyText, 1, 20), amountPresets: list(positive, 1) }),
  swap: fields({
    slippagesBps: list(positive, 1),
    defaultSlippageBps: between(1, 5000),
    gasMin: gasAmounts,
    crossNativeReserve: gasAmounts,
  }),
  hongbao: fields({
    maxAmount: between(0.000001, 1e12),
    maxSlots: between(1, 10_000),
    ttlHours: list(positive, 1),
  }),
  socialRedpacket: fields({ maxCountDm: between(1, 1000), maxCountGroup: between(1, 10_000) }),
  perp: fields({ defaultLeverage: between(1, 200), maxLeverageFallback: between(1, 200) }),
  feeGwei: table(between(0, 1e6)),
  minSend: table(
    fields({
      min: amount,
      symbol: text,
      reason: oneOf('dust', 'activation', 'reserve'),
      nativeOnly: flag,
    }),
  ),
  urls: fields(Object.fromEntries(urlRules)),
  explorers: table(https),
  stablecoins: list(nonEmptyText, 1, 60),
}
