/*
 * Collects the English tables of the separate areas and flattens them into one lookup from Chinese
 * text to English. The imports feed the list of areas, and the merged table is built from that
 * list once, when the module loads. A new area therefore needs both an import and a place in the
 * list; with the import alone its texts never reach the merged table.
 */
import { account } from './en/account'
import { app } from './en/app'
import { chat } from './en/chat'
import { chatCompose } from './en/chatCompose'
import { chatGroups } from './en/chatGroups'
import { chatPeople } from './en/chatPeople'
import { chatRoom } from './en/chatRoom'
import { dapp } from './en/dapp'
import { dappRequests } from './en/dappRequests'
import { dappScreens } from './en/dappScreens'
import { exchange } from './en/exchange'
import { feed } from './en/feed'
import { imService } from './en/imService'
import { keys } from './en/keys'
import { live } from './en/live'
import { liveHall } from './en/liveHall'
import { liveMedia } from './en/liveMedia'
import { liveRoom } from './en/liveRoom'
import { liveService } from './en/liveService'
import { onlineService } from './en/onlineService'
import { packetService } from './en/packetService'
import { packets } from './en/packets'
import { perp } from './en/perp'
import { platform } from './en/platform'
import { redpacket } from './en/redpacket'
import { rewards } from './en/rewards'
import { service } from './en/service'
import { settings } from './en/settings'
import { signIn } from './en/signIn'
import { smartMoney } from './en/smartMoney'
import { social } from './en/social'
import { socialScreens } from './en/socialScreens'
import { socialService } from './en/socialService'
import { tokenPage } from './en/tokenPage'
import { trade } from './en/trade'
import { ui } from './en/ui'
import { wallet } from './en/wallet'
import { walletMore } from './en/walletMore'
import { walletScreens } from './en/walletScreens'
import { workers } from './en/workers'

/**
 * The order here counts, unlike that of the imports: if two areas hold the same key, the later one
 * wins without any error. A key in both ui and wallet would take its English from wallet.
 * TypeScript reports a repeated key inside one table's literal, but not across tables.
 */
export const englishAreas: Record<string, Record<string, string>> = {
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
  onlineService,
  chatRoom,
  chatCompose,
  chatGroups,
  chatPeople,
  feed,
  socialScreens,
  smartMoney,
  packets,
  liveRoom,
  liveHall,
  liveMedia,
  imService,
  socialService,
  packetService,
  liveService,
}

/**
 * Merging into a fresh object leaves the area tables untouched; with ui as the target, ui itself
 * would take in the texts of the others. Object.assign with spread arguments returns any, so the
 * annotation here is not checked, and the type of englishAreas is what ensures string values. A
 * change made to an area table after loading does not show up here.
 */
export const en: Record<string, string> = Object.assign({}, ...Object.values(englishAreas))
