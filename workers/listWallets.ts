import { callService } from './service'

export type ListedWallet = {
  id: number
  scheme: string
  status?: string
  addressList: { family: string; address: string }[]
  /** The recovery code in force brings it back. Only threshold wallets have one. */
  backedUp?: boolean
}

export const listWallets = async (token?: string) =>
  (await callService<{ list: ListedWallet[] }>('/wallet/list', { token })).list
