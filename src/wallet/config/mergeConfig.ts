import { type ClientConfig, DEFAULT_CLIENT_CONFIG } from './defaults'
import { VALID } from './validators'

/**
 * The built-in configuration with every valid value of the service in it. Each key is judged alone
 * and taken whole; a key that is missing or invalid has its built-in value, not an earlier one. The rules
 * for approvals only get stricter: no service talks the app out of a warning.
 */
export function mergeConfig(fromService?: unknown): ClientConfig {
  const values = Object(fromService) as Record<string, unknown>
  const config = { ...DEFAULT_CLIENT_CONFIG }
  for (const key of Object.keys(VALID) as (keyof ClientConfig)[]) {
    if (Object.hasOwn(values, key) && VALID[key](values[key])) {
      Object.assign(config, { [key]: values[key] })
    }
  }
  config.knownSpenders = Object.fromEntries(
    Object.entries(config.knownSpenders).map(([address, name]) => [address.toLowerCase(), name]),
  )
  const { approvalRules: own } = DEFAULT_CLIENT_CONFIG
  const { unlimitedMinPow2, longExpiryDays, ackRequired } = config.approvalRules
  config.approvalRules = {
    unlimitedMinPow2: Math.min(unlimitedMinPow2, own.unlimitedMinPow2),
    longExpiryDays: Math.min(longExpiryDays, own.longExpiryDays),
    ackRequired: [...new Set([...own.ackRequired, ...ackRequired])],
  }
  config.trustedHosts = config.trustedHosts.map((host) => host.toLowerCase())
  return config
}
