import type { TranslationTable } from '../i18n'
import { account } from './en/account'
import { app } from './en/app'
import { chat } from './en/chat'
import { dapp } from './en/dapp'
import { dappRequests } from './en/dappRequests'
import { dappScreens } from './en/dappScreens'
import { exchange } from './en/exchange'
import { keys } from './en/keys'
import { live } from './en/live'
import { perp } from './en/perp'
import { platform } from './en/platform'
import { redpacket } from './en/redpacket'
import { rewards } from './en/rewards'
import { service } from './en/service'
import { settings } from './en/settings'
import { signIn } from './en/signIn'
import { social } from './en/social'
import { tokenPage } from './en/tokenPage'
import { trade } from './en/trade'
import { ui } from './en/ui'
import { wallet } from './en/wallet'
import { walletMore } from './en/walletMore'
import { walletScreens } from './en/walletScreens'
import { workers } from './en/workers'

export const englishAreas: Record<string, TranslationTable> = {
  ui,
  platform,
  app,
  account,
  keys,
  wallet,
  walletScreens,
  walletMore,
  trade,
  tokenPage,
  exchange,
  perp,
  dapp,
  dappRequests,
  dappScreens,
  redpacket,
  rewards,
  chat,
  signIn,
  settings,
  social,
  live,
  workers,
  service,
}

export const en: TranslationTable = Object.assign({}, ...Object.values(englishAreas))
