/*
 * Builds logo URLs for a repository with one folder per blockchain: contracts have their own
 * folders, and without one the chain's logo is used.
 */
import { logoRepository } from '../platform/settings'

export function repositoryLogo(folder: string, contract?: string): string {
  const place = contract ? `assets/${contract}` : 'info'
  return `${logoRepository}/blockchains/${folder}/${place}/logo.png`
}
