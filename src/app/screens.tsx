/*
 * Maps each route name of the stack navigator to the component that shows it. Apart from the tabs,
 * the screens are wrapped in lazyScreen, so their code is imported on demand and not with this
 * module. Some are wrapped again in withSignIn, with the texts for a visitor who isn't signed in.
 * The mapped type ties the table to RouteName: a route without a screen, or a screen without a
 * route, doesn't compile. Since Screen accepts any parameters, the table itself doesn't check that
 * a screen fits the parameters of its route.
 */
import type { ComponentType } from 'react'
import { lazyScreen } from '../navigation/lazyScreen'
import type { RouteName } from '../navigation/routes'
import { laterTabs, MainTabs } from './MainTabs'
import { withSignIn } from './withSignIn'

// biome-ignore lint/suspicious/noExplicitAny: each screen has parameters of its own; routes.ts types them for callers
type Screen = ComponentType<any>

/**
 * The screens declared here are constants because they are used twice, in nextScreens and in the
 * table. Both places must share one component: a second lazyScreen call would create another
 * wrapper, and whatever is done with the one in the list would not concern the one that the
 * navigator shows. This one even serves two routes, Notifications and Interactions, each with its
 * own withSignIn wrapper and title, while the list holds it unwrapped.
 */
const Notifications = lazyScreen(() => import('./inbox/Notifications'), 'Notifications')
/**
 * The second argument names the export to take from the module, so it follows the module and not
 * the route. The two can differ: the route Me loads MeCenter, and RpOpenByCode loads OpenByCode.
 * Renaming an exported screen means changing this string as well.
 */
const Send = lazyScreen(() => import('../wallet/send/SendScreen'), 'Send')
/**
 * The calls stay at module level so that each runs once. Inside a component, every render would
 * create a new component type, and React would unmount the open screen and lose its state.
 */
const Receive = lazyScreen(() => import('../wallet/receive/Receive'), 'Receive')
/**
 * Like Send, Receive, WalletManage and Search, this goes into the table without withSignIn, so the
 * table puts no sign-in step in front of it.
 */
const Settings = lazyScreen(() => import('../account/settings/Settings'), 'Settings')
/**
 * The import path has to be a literal inside its own arrow function. The bundler finds the
 * separate piece of code by that literal, and the arrow function delays loading until it is
 * called.
 */
const WalletManage = lazyScreen(() => import('../wallet/manage/WalletManage'), 'WalletManage')
/**
 * A screen that should join nextScreens needs a constant like this one, used in both places,
 * instead of a lazyScreen call written directly in the table.
 */
const Search = lazyScreen(() => import('../dapp/search/Search'), 'Search')

/** Screens that one tap on the home screen opens. */
export const nextScreens = [
  ...laterTabs,
  Send,
  Receive,
  Search,
  WalletManage,
  Notifications,
  Settings,
]

/** All screens of the stack navigator. */
export const screens: { [name in RouteName]: Screen } = {
  Tabs: MainTabs,
  Send,
  SendNft: lazyScreen(() => import('../wallet/nft/SendNft'), 'SendNft'),
  Receive,
  History: lazyScreen(() => import('../wallet/history/History'), 'History'),
  TxDetail: lazyScreen(() => import('../wallet/records/TxDetail'), 'TxDetail'),
  Settings,
  Notifications: withSignIn(Notifications, '消息中心', '登录后查看通知'),
  Interactions: withSignIn(Notifications, '互动'),
  Contacts: lazyScreen(() => import('../wallet/contacts/Contacts'), 'Contacts'),
  AddToken: lazyScreen(() => import('../wallet/addToken/AddToken'), 'AddToken'),
  Buy: lazyScreen(() => import('../wallet/buy/Buy'), 'Buy'),
  WalletManage,
  Approvals: lazyScreen(() => import('../dapp/approvals/Approvals'), 'Approvals'),
  Search,
  DAppBrowser: lazyScreen(() => import('../dapp/browser/DAppBrowser'), 'DAppBrowser'),
  BridgeStatus: lazyScreen(() => import('../trade/bridge/BridgeStatus'), 'BridgeStatus'),
  WalletConnect: lazyScreen(() => import('../dapp/walletConnect/WalletConnect'), 'WalletConnect'),
  RecoveryBackup: lazyScreen(() => import('../account/backup/RecoveryBackup'), 'RecoveryBackup'),
  WalletSettings: lazyScreen(() => import('../account/settings/WalletSettings'), 'WalletSettings'),
  SeedBackup: lazyScreen(() => import('../account/seed/SeedBackup'), 'SeedBackup'),
  SecurityCenter: lazyScreen(() => import('../account/reveal/SecurityCenter'), 'SecurityCenter'),
  DeviceLink: lazyScreen(() => import('../account/deviceLink/DeviceLink'), 'DeviceLink'),
  DeviceManage: withSignIn(
    lazyScreen(() => import('../account/devices/DeviceManage'), 'DeviceManage'),
    '登记设备',
  ),
  SecurityInfo: lazyScreen(() => import('../account/devices/SecurityInfo'), 'SecurityInfo'),
  GasPack: withSignIn(
    lazyScreen(() => import('../wallet/gasPack/GasPack'), 'GasPack'),
    'Gas 费包',
  ),
  Me: lazyScreen(() => import('../social/me/MeCenter'), 'MeCenter'),
  Invite: lazyScreen(() => import('../redpacket/rewards/invite/Invite'), 'Invite'),
  Airdrop: lazyScreen(() => import('../redpacket/rewards/airdrop/Airdrop'), 'Airdrop'),
  AirdropDetail: lazyScreen(
    () => import('../redpacket/rewards/airdrop/AirdropDetail'),
    'AirdropDetail',
  ),
  CreateHongbao: lazyScreen(() => import('../redpacket/campaign/CreateHongbao'), 'CreateHongbao'),
  ClaimHongbao: lazyScreen(() => import('../redpacket/campaign/ClaimHongbao'), 'ClaimHongbao'),
  HongbaoMine: withSignIn(
    lazyScreen(() => import('../redpacket/campaign/HongbaoMine'), 'HongbaoMine'),
    '我的红包',
  ),
  MyRedpackets: withSignIn(
    lazyScreen(() => import('../redpacket/packets/MyRedpackets'), 'MyRedpackets'),
    '我的红包',
  ),
  RedpacketDetail: withSignIn(
    lazyScreen(() => import('../redpacket/packets/RedpacketDetail'), 'RedpacketDetail'),
    '红包详情',
  ),
  RpOpenByCode: lazyScreen(() => import('../redpacket/packets/OpenByCode'), 'OpenByCode'),
  PostDetail: lazyScreen(() => import('../social/post/PostDetail'), 'PostDetail'),
  SignalDetail: lazyScreen(
    () => import('../social/smart/signals/SignalDetailScreen'),
    'SignalDetailScreen',
  ),
  Compose: lazyScreen(() => import('../social/compose/Compose'), 'Compose'),
  Leaderboard: lazyScreen(
    () => import('../social/smart/leaderboard/LeaderboardScreen'),
    'LeaderboardScreen',
  ),
  BadgeWall: lazyScreen(() => import('../social/smart/badges/BadgeWallScreen'), 'BadgeWallScreen'),
  Traders: lazyScreen(() => import('../social/smart/traders/TradersScreen'), 'TradersScreen'),
  TraderDetail: lazyScreen(
    () => import('../social/smart/traders/TraderDetailScreen'),
    'TraderDetailScreen',
  ),
  Alerts: lazyScreen(() => import('../social/smart/alerts/AlertsScreen'), 'AlertsScreen'),
  SmartMoney: lazyScreen(
    () => import('../social/smart/channels/SmartMoneyScreen'),
    'SmartMoneyScreen',
  ),
  Channel: lazyScreen(() => import('../social/smart/channels/ChannelScreen'), 'ChannelScreen'),
  Profile: lazyScreen(() => import('../social/profile/Profile'), 'Profile'),
  ProfileEdit: lazyScreen(() => import('../social/profile/edit/ProfileEdit'), 'ProfileEdit'),
  TokenDetail: lazyScreen(() => import('../trade/token/TokenDetailScreen'), 'TokenDetailScreen'),
  Relations: lazyScreen(() => import('../social/profile/Relations'), 'Relations'),
  ConversationList: lazyScreen(() => import('../chat/list/ConversationList'), 'ConversationList'),
  ChatRoom: withSignIn(
    lazyScreen(() => import('../chat/room/ChatRoom'), 'ChatRoom'),
    '聊天',
  ),
  NewChat: lazyScreen(() => import('../chat/people/NewChat'), 'NewChat'),
  ShareToChat: lazyScreen(() => import('../chat/people/share/ShareToChat'), 'ShareToChat'),
  GroupCreate: lazyScreen(() => import('../chat/groups/create/GroupCreate'), 'GroupCreate'),
  GroupDiscover: lazyScreen(() => import('../chat/groups/discover/GroupDiscover'), 'GroupDiscover'),
  SocialSearch: lazyScreen(() => import('../chat/people/search/SocialSearch'), 'SocialSearch'),
  PushSettings: lazyScreen(() => import('./push/PushSettings'), 'PushSettings'),
  GroupInfo: lazyScreen(() => import('../chat/groups/info/GroupInfo'), 'GroupInfo'),
  GroupMembers: lazyScreen(() => import('../chat/groups/GroupMembers'), 'GroupMembers'),
  FriendRequests: lazyScreen(() => import('../chat/people/FriendRequests'), 'FriendRequests'),
  AddFriends: lazyScreen(() => import('../chat/people/AddFriends'), 'AddFriends'),
  FriendList: lazyScreen(() => import('../chat/people/FriendList'), 'FriendList'),
  BlockList: lazyScreen(() => import('../chat/people/BlockList'), 'BlockList'),
  ChatSettings: lazyScreen(() => import('../chat/people/settings/ChatSettings'), 'ChatSettings'),
  MyQrCode: lazyScreen(() => import('../chat/people/MyQrCode'), 'MyQrCode'),
  LiveHall: lazyScreen(() => import('../live/hall/LiveHall'), 'LiveHall'),
  CreateRoom: lazyScreen(() => import('../live/create/CreateRoom'), 'CreateRoom'),
  LiveRoom: withSignIn(
    lazyScreen(() => import('../live/room/LiveRoom'), 'LiveRoom'),
    '直播',
    '登录后进入直播间',
    lazyScreen(() => import('../live/room/RoomGreeting'), 'RoomGreeting'),
  ),
  MyLive: lazyScreen(() => import('../live/hall/MyLive'), 'MyLive'),
}
