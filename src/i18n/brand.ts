/*
 * Holds the product's name, colors and identifiers in one constant, whose name `translate` puts
 * into texts.
 */
import { webHost } from '../platform/settings'

export type Brand = {
  name: string
  short: string
  primary: string
  primaryDark: string
  primaryTint: string
  versionUrl: string
  rdns: string
}

/**
 * `primaryTint` repeats `primary` at 12% opacity (0E, 86, F7 are 14, 134, 247), so change both
 * together.
 */
export const BRAND: Brand = {
  name: 'Zelvian',
  short: 'Zelvian',
  primary: '#0E86F7',
  primaryDark: '#0967F9',
  primaryTint: 'rgba(14,134,247,0.12)',
  versionUrl: `${webHost}/download/version.json`,
  rdns: 'app.zelvian.wallet',
}
