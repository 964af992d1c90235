import { tc } from '../ui/tradePalette'

/** Badges of the live hall, beside the app's own palette. */
export const SOCIAL = {
  liveBg: 'rgba(10,125,75,0.12)',
  liveText: tc.buyOnTint,
  hotBg: 'rgba(212,36,74,0.12)',
  hotText: tc.sellOnTint,
  smartBg: '#E3EDFF',
  smartText: '#1B5FD4',
}
