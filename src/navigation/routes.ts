/*
 * Maps the name of each screen to the parameters it takes, with the tabs nested under `Tabs`. The
 * code is types only, so it checks callers at compile time and validates nothing at run time. The
 * global declaration at the end passes the map to React Navigation, and `navigationRef` and
 * `openTarget` get their route names from it. An entry that includes `undefined` can be opened
 * without parameters.
 */
import type { NavigatorScreenParams } from '@react-navigation/native'
import type { SocialProfile } from '../api/social'
import type { ChainFamily } from '../chains/chainTable'
import type { TokenDetailTarget } from '../chains/tokenKeys'
import type { ShareIntent } from '../platform/shareIntent.types'
import type { ComposeParams } from '../social/compose/composeParams'
import type { AlertToken } from '../social/smart/alerts/alertToken'
import type { NftItem } from '../wallet/balances/fetchBalances'
import type { TxRecord } from '../wallet/records/txRecords'

/**
 * These are not routes of their own. They are reached through `Tabs`, for example with `{ screen:
 * 'trade', params: { seg: 'swap' } }`.
 */
export type TabParams = {
  home: undefined
  market: undefined
  /** A new `_ts` applies `seg` again, even if the tab is already open. */
  trade:
    | {
        seg?: 'perp' | 'swap'
        _ts?: number
        swapToChain?: string
        swapToSym?: string
        /** The coin to pay with. */
        swapFrom?: { chain: string; symbol: string; tokenAddress?: string }
        /** Opens the deposit sheet of the perpetuals account. */
        topUp?: boolean
        /** An unfinished order for perpetuals. */
        perpOrder?: { symbol: string; qty: string }
      }
    | undefined
  discover: undefined
  assets: { focus?: string; seg?: 'token' | 'nft' } | undefined
}

/**
 * Shared by the screens that work on one wallet, which can't be opened without its id.
 */
type WalletId = { walletId: number }
type Conversation = { convId: number }

/**
 * All screens with their parameters. Never rename one: banners, the inbox and the airdrop page of the service
 * refer to them.
 */
export type RouteParams = {
  Tabs: NavigatorScreenParams<TabParams> | undefined
  Send: { to?: string; scan?: boolean } | undefined
  /**
   * Takes the whole item and not an id, so the caller must already have it. `TxDetail` does the
   * same with its record.
   */
  SendNft: { nft: NftItem }
  Receive: { chain?: string; symbol?: string } | undefined
  History: undefined
  TxDetail: { tx: TxRecord }
  Settings: { sub?: string } | undefined
  Notifications: { mode?: 'social' } | undefined
  Interactions: { mode?: 'social' } | undefined
  /** With an address, it starts a new contact. */
  Contacts: { address: string; family?: ChainFamily } | undefined
  AddToken: undefined
  Buy: undefined
  WalletManage: undefined
  Approvals: undefined
  Search: undefined
  DAppBrowser:
    | {
        url?: string
        name?: string
        chain?: string
        ai?: boolean
        waitToken?: boolean
        embed?: boolean
      }
    | undefined
  /**
   * Only the two chains and the hash are certain. The screen must cope without the symbols,
   * amounts and `etaSec`.
   */
  BridgeStatus: {
    provider?: string
    fromChain: string
    toChain: string
    txHash: string
    fromSym?: string
    toSym?: string
    fromAmt?: string
    toAmt?: string
    etaSec?: number
  }
  WalletConnect: { uri?: string } | undefined
  RecoveryBackup: undefined
  WalletSettings: WalletId
  SeedBackup: WalletId
  SecurityCenter: WalletId
  /** Starts with receiving the keys. */
  DeviceLink: { lacksKeys: true } | undefined
  DeviceManage: undefined
  SecurityInfo: undefined
  GasPack: undefined
  Me: undefined
  Invite: undefined
  Airdrop: undefined
  AirdropDetail: { code: string }
  CreateHongbao: undefined
  ClaimHongbao: { code: string; justCreated?: boolean; pendingFundTx?: string }
  HongbaoMine: undefined
  /** With a coin, it starts a withdrawal. */
  MyRedpackets: { chain: string; symbol: string } | undefined
  /**
   * The object is required although its field is optional: `{}` is accepted, but leaving the
   * parameters out is not.
   */
  RedpacketDetail: { packetId?: number }
  RpOpenByCode: { code: string }
  PostDetail: { id: number }
  /**
   * The id may be 5 or '5', so convert it before a strict comparison. `PostDetail` accepts numbers
   * only.
   */
  SignalDetail: { id: number | string }
  Compose: ComposeParams | undefined
  Leaderboard: undefined
  BadgeWall: undefined
  Traders: undefined
  TraderDetail: { id: number | string }
  Alerts: { prefillToken?: AlertToken } | undefined
  SmartMoney: undefined
  Channel: { category?: string } | undefined
  Profile: { handle?: string; sourceConvId?: number } | undefined
  /**
   * `onSaved` is a function and can't be serialized, so it would not survive saving and restoring
   * the navigation state.
   */
  ProfileEdit: { profile: SocialProfile; onSaved?: (profile: SocialProfile) => void }
  TokenDetail: TokenDetailTarget
  Relations: { handle: string; rel?: 'followers' | 'following' }
  ConversationList: { groupsOnly?: boolean } | undefined
  /**
   * The intersection keeps `convId` required and the rest optional, so `{ convId: 7 }` is enough.
   */
  ChatRoom: Conversation & { title?: string; type?: 'group' | 'single' }
  NewChat: undefined
  ShareToChat: { shareIntent: ShareIntent }
  GroupCreate: undefined
  GroupDiscover: { code?: string } | undefined
  SocialSearch: undefined
  PushSettings: undefined
  GroupInfo: Conversation
  GroupMembers: Conversation & { mode?: 'add' | 'remove' }
  FriendRequests: undefined
  AddFriends: undefined
  FriendList: undefined
  BlockList: undefined
  ChatSettings: Conversation
  MyQrCode: undefined
  LiveHall: undefined
  CreateRoom: { groupId?: number } | undefined
  LiveRoom: { code: string }
  MyLive: undefined
}

/**
 * Follows the keys above, so a new screen is included automatically. Tab names such as 'home' are
 * not part of it.
 */
export type RouteName = keyof RouteParams

/**
 * The imports make this file a module, so without `global` the namespace would stay local and
 * React Navigation would not see it.
 */
declare global {
  namespace ReactNavigation {
    // React Navigation reads the route names for `useNavigation()` from here.
    interface RootParamList extends RouteParams {}
  }
}
