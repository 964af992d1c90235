/*
 * Pairs screen names with sample parameters and turns a list of such names into banners that open
 * them. The record's type is derived from the app's `RouteName`, so a route added there fails type
 * checking until it is listed here or excluded. The import is type-only and loads nothing of the
 * app at run time. Screens that need the same kind of object share the constants at the top.
 */
import type { RouteName } from '../src/navigation/routes'

/**
 * `0x` and 64 hex digits, the length of an EVM transaction hash. Its first 42 characters also
 * serve as the NFT's contract address.
 */
const hash = `0x${'a1'.repeat(32)}`
const tx = { chain: 'ETH', hash, direction: 'in', status: 'confirmed', ts: 0 }
const nft = { chain: 'ETH', contract: hash.slice(0, 42), tokenId: '1', name: 'Cat', family: 'EVM' }
const token = { tokenKey: null, symbol: 'ETH', chain: null, hint: null }
const wallet = { walletId: 10_001 }
const chat = { convId: 1 }

/**
 * Screens that banners, the inbox and the airdrop page may open, with their required parameters.
 * Missing are the airdrop page, where Back stays within the page, and live rooms, whose screen
 * closes if the room doesn't exist. They have their own tests.
 */
export const routes: Record<
  Exclude<RouteName, 'Tabs' | 'AirdropDetail' | 'LiveRoom'>,
  object | undefined
> = {
  Send: undefined,
  SendNft: { nft },
  Receive: undefined,
  History: undefined,
  TxDetail: { tx },
  Settings: undefined,
  Notifications: undefined,
  Interactions: undefined,
  Contacts: undefined,
  AddToken: undefined,
  Buy: undefined,
  WalletManage: undefined,
  Approvals: undefined,
  Search: undefined,
  DAppBrowser: undefined,
  BridgeStatus: { fromChain: 'ETH', toChain: 'BSC', txHash: hash },
  WalletConnect: undefined,
  RecoveryBackup: undefined,
  WalletSettings: wallet,
  SeedBackup: wallet,
  SecurityCenter: wallet,
  DeviceLink: { scanned: 'vxdl:session.key.salt' },
  DeviceManage: undefined,
  SecurityInfo: undefined,
  GasPack: undefined,
  Me: undefined,
  Invite: undefined,
  Airdrop: undefined,
  CreateHongbao: undefined,
  ClaimHongbao: { code: 'ABCD12' },
  HongbaoMine: undefined,
  MyRedpackets: undefined,
  RedpacketDetail: { packetId: 1 },
  RpOpenByCode: { code: 'ABCD12' },
  PostDetail: { id: 1 },
  SignalDetail: { id: 1 },
  Compose: undefined,
  Leaderboard: undefined,
  BadgeWall: undefined,
  Traders: undefined,
  TraderDetail: { id: 1 },
  Alerts: undefined,
  SmartMoney: undefined,
  Channel: undefined,
  Profile: undefined,
  ProfileEdit: { profile: {} },
  TokenDetail: token,
  Relations: { handle: 'ann' },
  ConversationList: undefined,
  ChatRoom: chat,
  NewChat: undefined,
  ShareToChat: { shareIntent: { type: 'text', text: 'Hello' } },
  GroupCreate: undefined,
  GroupDiscover: undefined,
  SocialSearch: undefined,
  PushSettings: undefined,
  GroupInfo: chat,
  GroupMembers: chat,
  FriendRequests: undefined,
  AddFriends: undefined,
  FriendList: undefined,
  BlockList: undefined,
  ChatSettings: chat,
  MyQrCode: undefined,
  LiveHall: undefined,
  CreateRoom: undefined,
  MyLive: undefined,
}

/** Returns banners that open these screens, with IDs starting at 1. */
export const bannersTo = (origin: string, screens: string[]) =>
  screens.map((screen, index) => {
    // Searching the entries allows any string as a name, without a cast. `Send` has no parameters,
    // so its link is just `Send`, while `ChatRoom` becomes
    // `{"screen":"ChatRoom","params":{"convId":1}}`. A name that isn't in the table is treated
    // like a screen without parameters.
    const params = Object.entries(routes).find(([name]) => name === screen)?.[1]
    return {
      id: index + 1,
      imageUrl: `${origin}/banners/gas-en.svg`,
      linkType: 'internal',
      linkValue: params ? JSON.stringify({ screen, params }) : screen,
    }
  })
