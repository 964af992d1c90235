import type { NavigationProp } from '@react-navigation/native'

type Navigation = Pick<NavigationProp<ReactNavigation.RootParamList>, 'navigate'>

type Kind = {
  /** The path segment before the code: "https://HOST/WORD/CODE". */
  word: string
  code: string
  open(navigation: Navigation, code: string): void
}

/** All links that open a screen. */
export const links = {
  campaign: {
    word: 'hongbao',
    code: '[A-Za-z0-9]{4,16}',
    open: (navigation, code) => navigation.navigate('ClaimHongbao', { code }),
  },
  group: {
    word: 'g',
    code: '[A-Za-z0-9]{4,16}',
    open: (navigation, code) => navigation.navigate('GroupDiscover', { code: code.toUpperCase() }),
  },
  live: {
    word: 'live',
    code: '[A-Za-z0-9]{6,12}',
    open: (navigation, code) => navigation.navigate('LiveRoom', { code: code.toUpperCase() }),
  },
  redPacket: {
    word: 'rp',
    code: '[A-Za-z0-9]{6,12}',
    open: (navigation, code) => navigation.navigate('RpOpenByCode', { code: code.toUpperCase() }),
  },
  user: {
    word: 'u',
    code: '\\w{3,32}',
    open: (navigation, handle) => navigation.navigate('Profile', { handle: handle.toLowerCase() }),
  },
} satisfies Record<string, Kind>

export type LinkKind = keyof typeof links

const words = Object.values(links).map(({ word }) => word)
const appPath = new RegExp(`^/(?:${words.join('|')})(?:/|$)`)

/** Whether a path of the web host opens the app instead of a web page. */
export const isAppPath = (path: string) => appPath.test(path)
