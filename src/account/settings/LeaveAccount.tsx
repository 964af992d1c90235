/*
 * Offers signing out and deleting the account, each as a chain of awaited alerts followed by the
 * work itself. Both rows start through run, which lets one chain proceed at a time, while waitFor
 * shows the spinner only during real work and not while an alert waits for an answer. Deletion
 * reads the funds first, asks twice, deletes on the server and only then wipes the keys and
 * leaves.
 */
import { useNavigation } from '@react-navigation/native'
import { useRef, useState } from 'react'
import { Auth } from '../../api/account'
import { dollars } from '../../format/figures'
import { fmtT, useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { reasonOf } from '../reasonOf'
import { useSession } from '../session'
import { accountFunds, DELETABLE_BELOW_USD } from './accountFunds'
import { Row, Rows } from './Row'

/** Signing out, and deleting the account. */
export function LeaveAccount() {
  const t = useT()
  const { navigate } = useNavigation()
  const [busy, setBusy] = useState<'signOut' | 'deletion' | null>(null)
  // A ref changes at once, while the busy state shows only after the next render, so a quick
  // second tap would slip past a check of the state. Both rows share it.
  const running = useRef(false)

  /** One at a time, however often somebody taps. */
  async function run(work: () => Promise<void>) {
    if (running.current) return
    running.current = true
    await work()
    running.current = false
  }

  async function waitFor<T>(what: 'signOut' | 'deletion', work: Promise<T>) {
    setBusy(what)
    try {
      // The await matters: without it, finally would clear the spinner while the work is still
      // going on.
      return await work
    } finally {
      setBusy(null)
    }
  }

  /** Resolves with false when the user keeps everything as it is. */
  const agrees = (title: string, message: string, answer: string) =>
    new Promise<boolean>((resolve) => {
      Alert.alert(title, message, [
        { text: t('取消'), style: 'cancel', onPress: () => resolve(false) },
        { text: answer, style: 'destructive', onPress: () => resolve(true) },
      ])
    })

  const tell = (title: string, message: string, answer = t('我知道了')) =>
    new Promise<void>((resolve) => {
      Alert.alert(title, message, [{ text: answer, onPress: resolve }])
    })

  // Logs out before navigating, so that home opens without the old session. Only deletion passes
  // wipeKeys; a plain sign-out promises that the keys stay.
  async function leave(options?: { wipeKeys: boolean }) {
    await useSession.getState().logout(options)
    navigate('Tabs', { screen: 'home' }, { pop: true })
  }

  async function signOut() {
    const message = t(
      '退出后,这台手机上的钱包密钥会保留。重新登录用邮箱验证码即可,转账时需要验证面容/指纹。如果换了手机,需要用恢复码找回钱包。',
    )
    if (await agrees(t('退出登录'), message, t('退出'))) await waitFor('signOut', leave())
  }

  async function deleteAccount() {
    const fundsUsd = await waitFor('deletion', freshFunds())
    // Unknown funds stop the deletion just as a failed request would; they don't count as zero.
    if (fundsUsd === null) {
      return tell(t('删除失败'), t('暂时无法确认你的资产余额,请检查网络后重试。'))
    }
    // The limit itself is still refused; only sums below it go on.
    if (fundsUsd >= DELETABLE_BELOW_USD) {
      const message = t(
        '你的钱包还有约 {usd}。请先把全部资产转出后再删除账号(这是非托管钱包,资产不会因删除而丢失)。',
      )
      return tell(t('请先转出资产'), fmtT(message, { usd: dollars(fundsUsd) }))
    }

    const warning = t(
      '这是非托管钱包,删除账号不会影响你的链上资产。删除后将撤销登录凭证、清除你的个人数据并停用账号,且无法恢复。请务必先将资产转出或备份好恢复方式。',
    )
    if (!(await agrees(t('删除账号'), warning, t('永久删除')))) return
    const last = t('确定永久删除账号?此操作不可撤销。')
    if (!(await agrees(t('再次确认'), last, t('永久删除')))) return

    try {
      // A failure here ends the chain before leave, so the keys stay on the phone while the
      // account still exists.
      await waitFor('deletion', Auth.deleteAccount())
    } catch (err) {
      return tell(t('删除失败'), reasonOf(err))
    }
    await tell(t('删除成功'), t('你的账号已删除。'), t('好的'))
    await waitFor('deletion', leave({ wipeKeys: true }))
  }

  return (
    <Rows title={t('账号')}>
      <Row
        title={t('退出登录')}
        destructive
        busy={busy === 'signOut'}
        onPress={() => void run(signOut)}
        testID="settings-sign-out"
      />
      <Row
        title={t('删除账号')}
        destructive
        busy={busy === 'deletion'}
        onPress={() => void run(deleteAccount)}
        testID="settings-delete-account"
      />
    </Rows>
  )
}

/** Null when the active wallet's balances could not be read now: nobody may lose what went unseen. */
async function freshFunds(): Promise<number | null> {
  await useSession.getState().refreshBalances()
  // Reads the state again after the refresh, because values taken before it would be the old ones.
  const { wallet, wallets, balancesStatus, totalUsd } = useSession.getState()
  if (balancesStatus !== 'loaded') return null
  return accountFunds(wallets, wallet?.id, totalUsd)
}
