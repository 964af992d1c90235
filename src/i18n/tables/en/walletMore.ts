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

  我的钱包: 'My Wallets',
  投资组合: 'Portfolio',
  暂无钱包: 'No wallets yet',
  切换: 'Switch',
  切换到此钱包: 'Switch to this wallet',
  当前: 'Active',
  部分可签: 'Signs partly',
  只读: 'Read-only',
  仅查看: 'View only',
  恢复码未备份: 'No recovery backup',
  助记词未抄写: 'Phrase not saved',
  请在另一台手机上备份: 'Back up on your other phone',
  '这个钱包的密钥不在这台手机上。请在能用它转账的那台手机上打开 App,点「去备份」。':
    "This wallet's keys are not on this phone. Open the app on the phone that can send from it, then tap Back up.",
}
