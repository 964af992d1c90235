import { type ClientConfig, DEFAULT_CLIENT_CONFIG } from './defaults'
import { VALID } from './validators'

/**
 * Merges the service's valid values into the built-in configuration. Each key is checked and
 * replaced as a whole. Missing or invalid keys return to the built-in value. Approval rules can
 * only get stricter, so that the service can't disable warnings.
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
