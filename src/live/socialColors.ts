import { TRADE } from '../ui/tradePalette'

/** Badges of the live hall, beside the app's own palette. */
export const SOCIAL = {
  liveBg: 'rgba(10,125,75,0.12)',
  liveText: TRADE.light.buyOnTint,
  hotBg: 'rgba(212,36,74,0.12)',
  hotText: TRADE.light.sellOnTint,
  smartBg: '#E3EDFF',
  smartText: '#1B5FD4',
}
