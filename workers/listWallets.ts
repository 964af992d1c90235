import { callService } from './service'

export type ListedWallet = {
  id: number
  scheme: string
  addressList: { family: string; address: string }[]
}

export const listWallets = async () =>
  (await callService<{ list: ListedWallet[] }>('/wallet/list')).list
