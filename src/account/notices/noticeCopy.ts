import { fmtT } from '../../i18n/i18n'
import type { WalletRecord } from '../session'
import type { WalletNotice } from './computeNotices'

type NoticeCopy = { strip: string; title: string; desc: string; btn: string }

/** Returns the translated texts of a notice. `labelOf` returns the name of a wallet. */
export function copyOf(
  { kind, walletIds, method }: WalletNotice,
  t: (text: string) => string,
  labelOf: (walletId: number) => string,
): NoticeCopy {
  switch (kind) {
    case 'readonly': {
      const title = t('此钱包在本机只能查看')
      const desc = t(
        method === 'import'
          ? '这个钱包的私钥不在这台手机上,可以查看、收款,但不能转账。导入它的助记词或私钥,即可在本机使用。'
          : '这个钱包的密钥不在这台手机上,可以查看、收款,但不能转账。用另一台能转账的手机扫码,或输入恢复码,即可在本机使用。',
      )
      return { strip: title, title, desc, btn: t('在本机启用') }
    }
    case 'recovery': {
      const title =
        walletIds.length === 1
          ? t('钱包未备份恢复码')
          : fmtT(t('{n} 个钱包未备份恢复码'), { n: walletIds.length })
      const desc = t(
        '换手机或丢手机后,要靠恢复码找回钱包。生成后请抄在纸上保存,不要截图、不要发给任何人。',
      )
      return { strip: title, title, desc, btn: t('去备份') }
    }
    case 'seed':
      return {
        strip: t('私钥钱包未抄写助记词'),
        title: fmtT(t('{w} 未抄写助记词'), { w: walletIds.map(labelOf)[0] ?? '' }),
        desc: t(
          '这是私钥钱包,助记词就是钱包本身,在任何钱包 App 里都能导入。请抄在纸上保存,丢失后没有人能帮你找回。',
        ),
        btn: t('去抄写'),
      }
  }
}

/**
 * Returns the names of wallets for notices. Adds the ID if two have the same name, for example after a
 * restore.
 */
export function labelIn(wallets: Pick<WalletRecord, 'id' | 'label'>[]) {
  return (walletId: number) => {
    const label = wallets.find(({ id }) => id === walletId)?.label
    const isOnly = wallets.filter((wallet) => wallet.label === label).length === 1
    return label && isOnly ? label : `${label ?? ''} #${walletId}`.trim()
  }
}
