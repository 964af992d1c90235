import { theme } from '../ui/theme'

/** Badges of the live hall, beside the app's own palette. */
export const SOCIAL = {
  liveBg: 'rgba(10,125,75,0.12)',
  liveText: theme.color.green,
  hotBg: 'rgba(212,36,74,0.12)',
  hotText: theme.color.red,
  smartBg: '#E3EDFF',
  smartText: '#1B5FD4',
}
