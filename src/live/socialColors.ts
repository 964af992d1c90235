import { useThemeMode } from '../ui/theme'

/** Badges of the live hall, beside the app's own palette. */
export const SOCIAL = {
  light: {
    liveBg: 'rgba(10,125,75,0.12)',
    liveText: '#0A7D4B',
    hotBg: 'rgba(212,36,74,0.12)',
    hotText: '#D4244A',
    smartBg: '#E3EDFF',
    smartText: '#1B5FD4',
  },
  dark: {
    liveBg: 'rgba(25,179,119,0.18)',
    liveText: '#4FD6A0',
    hotBg: 'rgba(240,80,106,0.18)',
    hotText: '#F0616D',
    smartBg: 'rgba(56,137,255,0.18)',
    smartText: '#7FB0FF',
  },
}

export const useSocialColors = () => SOCIAL[useThemeMode().scheme]
