import { ApiError } from '../api/ApiError'
import { type HeldAt, Money, type MoneyPlace } from '../api/account'
import { navigationRef } from '../navigation/navigationRef'
import { retryPending } from '../wallet/gasPack/pendingCredits'
import { useSession } from './session'
import { accountFunds } from './settings/accountFunds'

const MIN_SHOWN_USD = 0.01

type Place = {
  name: string
  /** Shown next to the total of the active wallet. */
  note: string
  /** Why this money has to be withdrawn before the account can be deleted. Gas credit can't be withdrawn. */
  withdrawText?: string
  /** Label of the button that opens the place. */
  actionLabel: string
  open: () => void
}

/** Older services don't list the places, but all of them report the balances of the wallets. */
let hasList = true

/** Returns the account's money by place. */
export async function fetchPlaces(): Promise<HeldAt[]> {
  // Payments for gas credit that haven't been credited yet.
  await retryPending(useSession.getState().user?.id).catch(() => false)
  try {
    if (hasList) return (await Money.places()).places ?? []
  } catch (error) {
    if (!(error instanceof ApiError && error.status === 404)) throw error
    hasList = false
  }
  return [{ place: 'wallets', usd: walletsTotal() }]
}

function walletsTotal(): number | null {
  const { wallet, wallets, totalUsd, balancesStatus } = useSession.getState()
  if (wallet && balancesStatus !== 'loaded') return null
  return accountFunds(
    wallets.map((each) => ({
      ...each,
      totalUsd: each.id === wallet?.id ? totalUsd : (each.totalUsd ?? 0),
    })),
  )
}

const hasMoney = (usd = 0) => usd >= MIN_SHOWN_USD

/** Texts and routes for each place that can hold money. */
export const moneyPlaces: Record<MoneyPlace, Place> = {
  wallets: {
    name: '钱包',
    note: '其他钱包另有 {amount}',
    withdrawText:
      '你的钱包还有约 {usd}。请先把全部资产转出后再删除账号:删除后,MPC 钱包要用恢复码才能找回,而且只有 30 天。',
    actionLabel: '去转出',
    open: () =>
      navigationRef.navigate(hasMoney(useSession.getState().totalUsd) ? 'Send' : 'WalletManage'),
  },
  exchange: {
    name: '合约账户',
    note: '合约账户另有 {amount}',
    withdrawText: '你的合约账户里还有约 {usd}。请先平仓并提取,再删除账号。',
    actionLabel: '合约账户',
    open() {
      const { wallet, wallets } = useSession.getState()
      // Each wallet has its own trading account.
      const isElsewhere =
        !hasMoney(wallet?.perpsUsd) && wallets.some(({ perpsUsd }) => hasMoney(perpsUsd))
      if (isElsewhere) navigationRef.navigate('WalletManage')
      else {
        const params = { seg: 'perp', _ts: Date.now() } as const
        navigationRef.navigate('Tabs', { screen: 'trade', params }, { pop: true })
      }
    },
  },
  packets: {
    name: '红包',
    note: '红包里另有 {amount}',
    withdrawText: '你的红包里还有约 {usd}。请先结束进行中的红包并提取余额,再删除账号。',
    actionLabel: '我的红包',
    open: () => navigationRef.navigate('MyRedpackets'),
  },
  campaigns: {
    name: '链接红包',
    note: '链接红包里另有 {amount}',
    withdrawText:
      '你的链接红包里还有约 {usd}。红包结束后,剩余的钱会自动退回钱包,转出后再删除账号。',
    actionLabel: '查看',
    open: () => navigationRef.navigate('HongbaoMine'),
  },
  payouts: {
    name: '正在到账',
    note: '另有 {amount} 正在到账',
    withdrawText: '约 {usd} 正在转到你的钱包。请等它到账并转出后,再删除账号。',
    actionLabel: '历史记录',
    open: () => navigationRef.navigate('History'),
  },
  gas: {
    name: 'Gas 费包',
    note: 'Gas 费包另有 {amount}',
    actionLabel: 'Gas 费包',
    open: () => navigationRef.navigate('GasPack'),
  },
}
