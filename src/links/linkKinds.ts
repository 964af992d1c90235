import type { NavigationProp } from '@react-navigation/native'

type Navigation = Pick<NavigationProp<ReactNavigation.RootParamList>, 'navigate'>

type Kind = {
  /** Stands before the code: "https://HOST/WORD/CODE". */
  word: string
  code: string
  open(navigation: Navigation, code: string): void
}

/** Every link that opens a screen. A new kind stands here and in the rules below that take it. */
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

/** Whether a path of the product's web host belongs to the app rather than to a page. */
export const isAppPath = (path: string) => appPath.test(path)
