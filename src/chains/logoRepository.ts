import { webHost } from '../platform/settings'

/**
 * A token-logo repository: `blockchains/FOLDER/info/logo.png` for a chain or coin and
 * `blockchains/FOLDER/assets/CONTRACT/logo.png` for a token. Without a setting, a copy of it on
 * the web host is asked.
 */
const repository = process.env.EXPO_PUBLIC_LOGO_REPOSITORY || `${webHost}/logos/repository`

export function repositoryLogo(folder: string, contract?: string): string {
  const place = contract ? `assets/${contract}` : 'info'
  return `${repository}/blockchains/${folder}/${place}/logo.png`
}
