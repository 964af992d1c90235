import type { ComponentType } from 'react'
import { onOpen } from '../navigation/onOpen'
import type { RouteName } from '../navigation/routes'
import { forMembers } from './forMembers'
import { laterTabs, MainTabs } from './MainTabs'

// biome-ignore lint/suspicious/noExplicitAny: each screen has parameters of its own; routes.ts types them for callers
type Screen = ComponentType<any>

const Notifications = onOpen(() => import('./inbox/Notifications'), 'Notifications')
const Send = onOpen(() => import('../wallet/send/SendScreen'), 'Send')
const Receive = onOpen(() => import('../wallet/receive/Receive'), 'Receive')
const Settings = onOpen(() => import('../account/settings/Settings'), 'Settings')
const WalletManage = onOpen(() => import('../wallet/manage/WalletManage'), 'WalletManage')
const Search = onOpen(() => import('../dapp/search/Search'), 'Search')

/** What one tap on the first screen opens. */
export const nextScreens = [
  ...laterTabs,
  Send,
  Receive,
  Search,
  WalletManage,
  Notifications,
  Settings,
]

/** The stack's screens, in the order in which they are registered. */
export const screens: { [name in RouteName]: Screen } = {
  Tabs: MainTabs,
  Send,
  SendNft: onOpen(() => import('../wallet/nft/SendNft'), 'SendNft'),
  Receive,
  History: onOpen(() => import('../wallet/history/History'), 'History'),
  TxDetail: onOpen(() => import('../wallet/records/TxDetail'), 'TxDetail'),
  Settings,
  Notifications: forMembers(Notifications, '消息中心', '登录后查看通知'),
  Interactions: forMembers(Notifications, '互动'),
  Contacts: onOpen(() => import('../wallet/contacts/Contacts'), 'Contacts'),
  AddToken: onOpen(() => import('../wallet/addToken/AddToken'), 'AddToken'),
  Buy: onOpen(() => import('../wallet/buy/Buy'), 'Buy'),
  WalletManage,
  Approvals: onOpen(() => import('../dapp/approvals/Approvals'), 'Approvals'),
  Search,
  DAppBrowser: onOpen(() => import('../dapp/browser/DAppBrowser'), 'DAppBrowser'),
  BridgeStatus: onOpen(() => import('../trade/bridge/BridgeStatus'), 'BridgeStatus'),
  WalletConnect: onOpen(() => import('../dapp/walletConnect/WalletConnect'), 'WalletConnect'),
  RecoveryBackup: onOpen(() => import('../account/backup/RecoveryBackup'), 'RecoveryBackup'),
  WalletSettings: onOpen(() => import('../account/settings/WalletSettings'), 'WalletSettings'),
  SeedBackup: onOpen(() => import('../account/seed/SeedBackup'), 'SeedBackup'),
  SecurityCenter: onOpen(() => import('../account/reveal/SecurityCenter'), 'SecurityCenter'),
  DeviceLink: onOpen(() => import('../account/deviceLink/DeviceLink'), 'DeviceLink'),
  DeviceManage: forMembers(
    onOpen(() => import('../account/devices/DeviceManage'), 'DeviceManage'),
    '登记设备',
  ),
  SecurityInfo: onOpen(() => import('../account/devices/SecurityInfo'), 'SecurityInfo'),
  GasPack: forMembers(
    onOpen(() => import('../wallet/gasPack/GasPack'), 'GasPack'),
    'Gas 费包',
  ),
  Me: onOpen(() => import('../social/me/MeCenter'), 'MeCenter'),
  Invite: onOpen(() => import('../redpacket/rewards/invite/Invite'), 'Invite'),
  Airdrop: onOpen(() => import('../redpacket/rewards/airdrop/Airdrop'), 'Airdrop'),
  AirdropDetail: onOpen(
    () => import('../redpacket/rewards/airdrop/AirdropDetail'),
    'AirdropDetail',
  ),
  CreateHongbao: onOpen(() => import('../redpacket/campaign/CreateHongbao'), 'CreateHongbao'),
  ClaimHongbao: onOpen(() => import('../redpacket/campaign/ClaimHongbao'), 'ClaimHongbao'),
  HongbaoMine: forMembers(
    onOpen(() => import('../redpacket/campaign/HongbaoMine'), 'HongbaoMine'),
    '我的红包',
  ),
  MyRedpackets: forMembers(
    onOpen(() => import('../redpacket/packets/MyRedpackets'), 'MyRedpackets'),
    '我的红包',
  ),
  RedpacketDetail: forMembers(
    onOpen(() => import('../redpacket/packets/RedpacketDetail'), 'RedpacketDetail'),
    '红包详情',
  ),
  RpOpenByCode: onOpen(() => import('../redpacket/packets/OpenByCode'), 'OpenByCode'),
  PostDetail: onOpen(() => import('../social/post/PostDetail'), 'PostDetail'),
  SignalDetail: onOpen(
    () => import('../social/smart/signals/SignalDetailScreen'),
    'SignalDetailScreen',
  ),
  Compose: onOpen(() => import('../social/compose/Compose'), 'Compose'),
  Leaderboard: onOpen(
    () => import('../social/smart/leaderboard/LeaderboardScreen'),
    'LeaderboardScreen',
  ),
  BadgeWall: onOpen(() => import('../social/smart/badges/BadgeWallScreen'), 'BadgeWallScreen'),
  Traders: onOpen(() => import('../social/smart/traders/TradersScreen'), 'TradersScreen'),
  TraderDetail: onOpen(
    () => import('../social/smart/traders/TraderDetailScreen'),
    'TraderDetailScreen',
  ),
  Alerts: onOpen(() => import('../social/smart/alerts/AlertsScreen'), 'AlertsScreen'),
  SmartMoney: onOpen(() => import('../social/smart/channels/SmartMoneyScreen'), 'SmartMoneyScreen'),
  Channel: onOpen(() => import('../social/smart/channels/ChannelScreen'), 'ChannelScreen'),
  Profile: onOpen(() => import('../social/profile/Profile'), 'Profile'),
  ProfileEdit: onOpen(() => import('../social/profile/edit/ProfileEdit'), 'ProfileEdit'),
  TokenDetail: onOpen(() => import('../trade/token/TokenDetailScreen'), 'TokenDetailScreen'),
  Relations: onOpen(() => import('../social/profile/Relations'), 'Relations'),
  ConversationList: onOpen(() => import('../chat/list/ConversationList'), 'ConversationList'),
  ChatRoom: forMembers(
    onOpen(() => import('../chat/room/ChatRoom'), 'ChatRoom'),
    '聊天',
  ),
  NewChat: onOpen(() => import('../chat/people/NewChat'), 'NewChat'),
  ShareToChat: onOpen(() => import('../chat/people/share/ShareToChat'), 'ShareToChat'),
  GroupCreate: onOpen(() => import('../chat/groups/create/GroupCreate'), 'GroupCreate'),
  GroupDiscover: onOpen(() => import('../chat/groups/discover/GroupDiscover'), 'GroupDiscover'),
  SocialSearch: onOpen(() => import('../chat/people/search/SocialSearch'), 'SocialSearch'),
  PushSettings: onOpen(() => import('./push/PushSettings'), 'PushSettings'),
  GroupInfo: onOpen(() => import('../chat/groups/info/GroupInfo'), 'GroupInfo'),
  GroupMembers: onOpen(() => import('../chat/groups/GroupMembers'), 'GroupMembers'),
  FriendRequests: onOpen(() => import('../chat/people/FriendRequests'), 'FriendRequests'),
  AddFriends: onOpen(() => import('../chat/people/AddFriends'), 'AddFriends'),
  FriendList: onOpen(() => import('../chat/people/FriendList'), 'FriendList'),
  BlockList: onOpen(() => import('../chat/people/BlockList'), 'BlockList'),
  ChatSettings: onOpen(() => import('../chat/people/settings/ChatSettings'), 'ChatSettings'),
  MyQrCode: onOpen(() => import('../chat/people/MyQrCode'), 'MyQrCode'),
  LiveHall: onOpen(() => import('../live/hall/LiveHall'), 'LiveHall'),
  CreateRoom: onOpen(() => import('../live/create/CreateRoom'), 'CreateRoom'),
  LiveRoom: forMembers(
    onOpen(() => import('../live/room/LiveRoom'), 'LiveRoom'),
    '直播',
    '登录后进入直播间',
    onOpen(() => import('../live/room/RoomGreeting'), 'RoomGreeting'),
  ),
  MyLive: onOpen(() => import('../live/hall/MyLive'), 'MyLive'),
}
