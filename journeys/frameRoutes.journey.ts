import type { Locator } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { World } from './harness'

const world = new World()
beforeAll(() => world.open())
afterAll(() => world.close())

const hash = `0x${'a1'.repeat(32)}`
const tx = { chain: 'ETH', hash, direction: 'in', status: 'confirmed', ts: 0 }
const nft = { chain: 'ETH', contract: hash.slice(0, 42), tokenId: '1', name: 'Cat', family: 'EVM' }
const token = { tokenKey: null, symbol: 'ETH', chain: null, hint: null }
const wallet = { walletId: 1 }
const chat = { convId: 1 }

/**
 * What banners, the inbox and the airdrop page may name, with what a screen cannot do without. The
 * airdrop page itself is missing: going back stays within it, and its own journey leads out again.
 * So are live rooms: the screen of a room that does not run closes itself.
 */
const routes: Record<string, object | undefined> = {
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
  DeviceLink: undefined,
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

test('a banner opens each of the places it may name, and back leads home', async () => {
  const places = Object.entries(routes).map(([screen, params], index) => ({
    id: index + 1,
    imageUrl: `${world.origin}/banners/gas-en.svg`,
    linkType: 'internal',
    linkValue: params ? JSON.stringify({ screen, params }) : screen,
  }))
  const tabs = ['market', 'trade', 'discover', 'assets'].map((tab, index) => ({
    id: 101 + index,
    imageUrl: `${world.origin}/banners/gas-en.svg`,
    linkType: 'internal',
    linkValue: `Tabs/${tab}`,
  }))
  await world.dev('set', { key: 'banners', value: [...places, ...tabs] })
  const phone = await world.phone()
  await phone.signUp(`banners${Date.now()}@example.com`)

  /** The strip moves on by itself, and a tap on a moving banner only stops it. */
  async function openBanner(id: number, arrived: Locator) {
    await phone.get(`banner-${id}`).click()
    await arrived.waitFor({ timeout: 6000 }).catch(async () => {
      await phone.get(`banner-${id}`).click()
      await arrived.waitFor()
    })
  }

  const broken: string[] = []
  for (const [index, name] of Object.keys(routes).entries()) {
    // A way back, or a web page that brings its own.
    const arrived = phone.get(`screen-${name}`).locator('[role="button"], iframe')
    await openBanner(index + 1, arrived.first())
    if (await phone.page.getByText("This screen couldn't open").isVisible()) broken.push(name)
    await phone.page.goBack()
    await phone.get('screen-home').waitFor()
  }
  for (const [index, tab] of ['market', 'trade', 'discover', 'assets'].entries()) {
    await openBanner(101 + index, phone.get(`screen-${tab}`))
    await phone.get('tab-home').click()
  }
  expect(broken).toEqual([])
  // Nothing stands behind the numbers above, and the service may say so.
  expect(phone.complaints.filter((one) => !/^Failed to load resource/.test(one))).toEqual([])
})
