import { callService } from './service'

export type ListedWallet = {
  id: number
  scheme: string
  status?: string
  addressList: { family: string; address: string }[]
  /** The current recovery code can restore it. Only for threshold wallets. */
  backedUp?: boolean
}

export const listWallets = async (token?: string) =>
  (await callService<{ list: ListedWallet[] }>('/wallet/list', { token })).list
