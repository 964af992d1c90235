import type { TranslationTable } from '../../i18n'

/** History, wallets, contacts, own tokens, the gas pack, NFTs and buying. */
export const walletMore: TranslationTable = {
  收入: 'Received',
  更早: 'Earlier',
  来自: 'From',
  撤销授权: 'Revoke',
  合约交易: 'Contract call',
  '搜索币种 / 链 / 地址 / hash': 'Search token / chain / address / hash',
  '加载失败,请重试': 'Could not load. Please try again',
  暂无交易记录: 'No transactions yet',
  加载更多: 'Load more',
  没有更多记录了: 'No more records',
}
