/*
 * Signs out, or deletes the account after a series of checks that can each end the attempt.
 * Deletion looks at the money first, then at keys that would be lost, then asks for a final
 * confirmation and the device's prompt. Only after these does it send an e-mail code, and the
 * deletion itself runs from the proof's callback once that code is accepted. Both ways end on the
 * home tab.
 */
import { useNavigation } from '@react-navigation/native'
import type { CodeCheck } from '../../api/account'
import { formatDollars } from '../../format/figures'
import { fmtT, joinList, useT } from '../../i18n/i18n'
import { askToConfirm, showMessage } from '../../ui/dialogs'
import { humanError } from '../../ui/humanError'
import { Row, Rows } from '../../ui/rows'
import { useBusy } from '../../ui/useBusy'
import { confirmDeviceAuth } from '../lock/deviceAuth'
import { fetchPlaces, moneyPlaces } from '../moneyPlaces'
import { CodeDialog } from '../proof/CodeDialog'
import { useEmailProof } from '../proof/useEmailProof'
import { useSession } from '../session'
import { DELETABLE_BELOW_USD } from './accountFunds'

const DANGER = { style: 'destructive' } as const

/** The buttons for signing out and for deleting the account. */
export function SignOutAndDelete() {
  const t = useT()
  const { navigate } = useNavigation()
  // Separate busy states, so that each row shows a spinner only for its own work.
  const departure = useBusy()
  const deletion = useBusy()
  const email = useSession((session) => session.user?.email)
  // The callback may name deleteAccount before its definition because function declarations are
  // hoisted.
  const proof = useEmailProof({
    address: email ?? '',
    needsTap: true,
    onProof: deleteAccount,
    onFailure: (err) => void showMessage(t('删除失败'), humanError(err)),
  })

  const goHome = () => navigate('Tabs', { screen: 'home' }, { pop: true })

  async function signOut() {
    const message = t(
      '退出后,这台手机上的钱包密钥会保留。重新登录用邮箱验证码即可,转账时需要验证面容/指纹。换手机时,MPC 钱包用恢复码找回,私钥钱包用助记词或私钥找回。',
    )
    if (!(await askToConfirm(t('退出登录'), message, t('退出'), DANGER))) return
    await departure.run(() => useSession.getState().logout())
    goHome()
  }

  async function askToDelete() {
    await useSession.getState().refreshBalances()
    // A failed request becomes null and ends in the same message as a place whose sum is unknown:
    // nothing is deleted while an amount can't be seen.
    const places = await fetchPlaces().catch(() => null)
    if (!places || places.some(({ usd }) => usd === null)) {
      return showMessage(t('删除失败'), t('暂时无法确认你的资产余额,请检查网络后重试。'))
    }
    // Joins each sum with the texts and actions of its place. Unknown sums were turned away above,
    // so the zero only satisfies the type.
    const funds = places.map(({ place, usd }) => ({ ...moneyPlaces[place], place, usd: usd ?? 0 }))
    for (const { withdrawText, actionLabel, open, usd } of funds) {
      // Stops at the first place that can be emptied and holds at least the limit. The user is
      // offered the way there, and the deletion ends whatever the answer; it has to be started
      // again after the withdrawal.
      if (!withdrawText || usd < DELETABLE_BELOW_USD) continue
      const message = fmtT(t(withdrawText), { usd: formatDollars(usd) })
      return (await askToConfirm(t('请先转出资产'), message, t(actionLabel))) ? open() : undefined
    }
    // Only wallets can be restored later.
    const unrecoverable = funds.filter(({ place, usd }) => place !== 'wallets' && usd >= 0.01)
    // Collects what the loop let through: sums below the limit, and money in places without a
    // withdrawal text. With 5 dollars in such a place, the user has to give them up explicitly;
    // less than a cent isn't mentioned.
    if (unrecoverable.length > 0) {
      const sums = joinList(
        unrecoverable.map(({ name, usd }) => `${t(name)} ${formatDollars(usd)}`),
      )
      const template = t('这些钱会随账号永久失去:{sums}。Gas 费包只能用来付网络费,不能提取。')
      if (
        !(await askToConfirm(t('账号里还有钱'), fmtT(template, { sums }), t('放弃并继续'), DANGER))
      )
        return
    }

    const keyWallets = useSession.getState().wallets.filter(({ scheme }) => scheme === 'privatekey')
    // Returns a list of one text or none, so that spreading it below adds nothing for an empty
    // group.
    const named = (template: string, wallets: typeof keyWallets) =>
      wallets.length > 0
        ? [fmtT(t(template), { wallets: joinList(wallets.map(({ label }) => label)) })]
        : []
    // The groups can't overlap, as one needs the key on this phone and the other its absence. A
    // wallet with a local key and no pending backup is in neither and raises no warning.
    const unwritten = [
      ...named(
        '这些钱包的助记词还没有抄下,密钥会随账号从这台手机上删除:{wallets}。请先抄好助记词。',
        keyWallets.filter(
          ({ seedBackupPending, hasLocalShare }) => seedBackupPending && hasLocalShare,
        ),
      ),
      ...named(
        '这些私钥钱包的密钥只在别的手机上:{wallets}。请先在那台手机上抄好助记词或私钥,再删除账号。',
        keyWallets.filter(({ hasLocalShare }) => !hasLocalShare),
      ),
    ]
    if (unwritten.length > 0) {
      const title = t('有钱包会永久失去')
      if (!(await askToConfirm(title, unwritten.join('\n\n'), t('已抄好,继续'), DANGER))) return
    }

    const warning = t(
      '删除后,MPC 钱包在 30 天内还能用邮箱加恢复码找回,之后永久失效;私钥钱包只能用助记词或私钥找回。登录凭证和个人数据会立即清除,且无法恢复。',
    )
    if (!(await askToConfirm(t('删除账号'), warning, t('永久删除'), DANGER))) return
    // Deletes the keys on this phone, too. The device's prompt is needed because the phone may show the
    // e-mail code.
    if (!(await confirmDeviceAuth(t('删除账号')))) return

    // Ends this part; the dialog below takes the code, and its proof calls deleteAccount.
    await proof.sendCode()
  }

  async function deleteAccount({ tempToken = '' }: CodeCheck) {
    // The session's deletion must succeed before the success message; the user goes home only
    // after that message is closed.
    await useSession.getState().deleteAccount(tempToken)
    proof.back()
    await showMessage(t('删除成功'), t('你的账号已删除。'), t('好的'))
    goHome()
  }

  return (
    <Rows title={t('账号')}>
      <Row
        title={t('退出登录')}
        destructive
        busy={departure.busy}
        onPress={() => void signOut()}
        testID="settings-sign-out"
      />
      <Row
        title={t('删除账号')}
        destructive
        busy={deletion.busy}
        onPress={() => void deletion.run(askToDelete)}
        testID="settings-delete-account"
      />
      <CodeDialog proof={proof} submit="永久删除" tone="sell" />
    </Rows>
  )
}
