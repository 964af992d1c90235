/*
 * Guides the user from an e-mail proof and a recovery code to restored wallets, one step at a time
 * in a single sheet. The proof is either a recent one or comes from useEmailProof, and it is kept
 * in the account state for the calls that follow. With a recovery code, restoreWallets signs in,
 * restores and reports what is still left; without one, continueWithoutCode signs in and picks the
 * next place by the wallets it finds. Errors from both end in the failed step, from which a retry
 * goes back only as far as it must.
 */
import { useState } from 'react'
import { Keyboard, View } from 'react-native'
import { fmtT, joinList, useT } from '../../i18n/i18n'
import { navigationRef } from '../../navigation/navigationRef'
import { humanError } from '../../ui/humanError'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { color, S, theme } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { trustContacts } from '../../wallet/contacts/trustedAddresses'
import { keysElsewhere } from '../backup/oldCodeNote'
import { signInByCode } from '../deviceLink/signInByCode'
import { mpc2 } from '../keys/bridge'
import { labelIn } from '../notices/noticeCopy'
import { markLocalPasskey } from '../onboarding/markLocalPasskey'
import { ProofSteps } from '../proof/ProofSteps'
import { recentProof } from '../proof/recentProof'
import { useEmailProof } from '../proof/useEmailProof'
import { SecretField } from '../secrets/SecretField'
import { useSession } from '../session'
import { AccountSheet, cardText, Working } from '../sheetKit'
import { StartOver } from './StartOver'

/**
 * The step "startOver" is reached only without a recovery code, when keys of some wallet are still
 * elsewhere after signing in.
 */
type Step = 'email' | 'code' | 'working' | 'done' | 'failed' | 'startOver'

/** Restores the account's threshold wallets on this device with an e-mail code and the recovery code. */
export function RecoveryRestore() {
  const t = useT()
  const signedInAs = useSession((session) => session.user?.email)
  // Only an explicit false counts; a wallet without this value doesn't. If one is found, the text
  // below no longer says that the code restores all wallets.
  const hasSeveralCodes = useSession((session) =>
    session.wallets.some(({ backedUp }) => backedUp === false),
  )
  const closeRecovery = useSession((session) => session.closeRecovery)
  // Runs on the first render only. The address of the signed-in user goes before the one noted for
  // recovery. An empty token means that there is no recent proof for it, and then the sheet starts
  // with the e-mail step.
  const [account, setAccount] = useState(() => {
    const email = signedInAs ?? useSession.getState().recoveryEmail
    return { email: email ?? '', tempToken: recentProof(email) ?? '' }
  })
  const [step, setStep] = useState<Step>(account.tempToken ? 'code' : 'email')
  const [code, setCode] = useState('')
  const [left, setLeft] = useState<string[]>([])
  const [failure, setFailure] = useState<unknown>()
  const proof = useEmailProof({
    address: signedInAs,
    // Refuses an address only if the service says outright that it has no account and there are no
    // left wallets either. If hasAccount is absent, the address passes.
    isKnown: ({ hasAccount, leftWallets }) => hasAccount !== false || leftWallets,
    // Only stores the proof and moves on. Signing in waits until the user submits a recovery code
    // or says that there is none.
    async onProof({ tempToken = '' }, email) {
      setAccount({ email, tempToken })
      setStep('code')
    },
  })

  async function recover() {
    setStep('working')
    try {
      // Leftover wallets don't make this a failure: the done step lists their names and suggests
      // another code.
      setLeft(await restoreWallets({ ...account, code: code.trim() }))
      setStep('done')
    } catch (err) {
      fail(err)
    }
  }

  function fail(err: unknown) {
    setFailure(err)
    setStep('failed')
  }

  // Signs in with the e-mail proof alone. Keys that are still elsewhere lead to a fresh start, an
  // account without wallets leads to onboarding, and otherwise the sheet just closes.
  async function continueWithoutCode() {
    setStep('working')
    try {
      await signInByCode(account, account.email)
      // Read after signing in, because values taken at render time would be from before it.
      const { wallets, ensureShareChecked, openOnboarding } = useSession.getState()
      await Promise.all(wallets.map(({ id }) => ensureShareChecked(id)))
      // Reads the store again, so that the results of the checks count and not the list taken
      // before them.
      if (keysElsewhere(useSession.getState().wallets).length > 0) return setStep('startOver')
      closeRecovery()
      if (wallets.length === 0) openOnboarding()
    } catch (err) {
      fail(err)
    }
  }

  function showDevices() {
    closeRecovery()
    // Before a navigator is mounted there is nothing to navigate, so then the sheet only closes.
    if (navigationRef.isReady()) navigationRef.navigate('DeviceManage')
  }

  const card = () => {
    switch (step) {
      case 'email':
        return (
          <ProofSteps
            proof={proof}
            hint={t(
              signedInAs
                ? '只能为当前登录账户找回钱包;要找回其他账户,请先退出登录。'
                : '输入你注册钱包时使用的邮箱,我们会发一条验证码。',
            )}
          />
        )
      // The button needs at least eight characters after trimming. The typed code is kept in this
      // component, so it is still there when a retry comes back to this step.
      case 'code':
        return (
          <>
            <Text style={cardText.title}>{t('输入恢复码')}</Text>
            <Text style={cardText.hint}>
              {t(
                '请输入你创建钱包时离线保存的恢复码。恢复码正确后,密钥分片将写入本机,你可以重新登录使用钱包。',
              )}
            </Text>
            <View
              style={{
                padding: 12,
                gap: 8,
                marginBottom: 14,
                borderRadius: theme.radius.md,
                backgroundColor: color.surface2,
              }}
            >
              <Text style={{ fontSize: 13, lineHeight: 19, color: color.muted }}>
                {t(
                  '· 恢复码的用处:在新手机上找回你的钱包。验证邮箱 + 输入这串恢复码,系统就把你的密钥分片写回这台手机,钱包随即恢复可用。',
                )}
              </Text>
              <Text style={{ fontSize: 13, lineHeight: 19, color: color.muted }}>
                {t(
                  hasSeveralCodes
                    ? '恢复码加上你的邮箱就能接管这个钱包,务必离线保管。'
                    : '· 恢复码加上你的邮箱就能接管这个钱包,务必离线保管、不要告诉任何人。它可找回你名下的全部 MPC 钱包。',
                )}
              </Text>
            </View>
            <SecretField
              style={{ height: 68, marginBottom: 14 }}
              multiline // small phones show the whole code
              submitBehavior="blurAndSubmit"
              value={code}
              onChangeText={setCode}
              onSubmitEditing={Keyboard.dismiss}
              placeholder="XXXX-XXXX-XXXX-…"
              testID="restore-code"
            />
            <GradientButton
              label={t('找回钱包')}
              onPress={recover}
              disabled={code.trim().length < 8}
              testID="restore-start"
            />
            <LinkButton quiet label={t('我没有恢复码')} onPress={continueWithoutCode} />
          </>
        )
      case 'working':
        return <Working text={t('正在将密钥写入本机安全区,请保持 Face ID / 指纹验证…')} />
      case 'done':
        return (
          <>
            <Text style={[cardText.title, { color: color.greenInk }]}>{t('密钥已恢复')}</Text>
            <Text style={cardText.hint}>
              {t('密钥分片已写入本机硬件安全区,钱包已在本设备启用,现在即可使用。')}
            </Text>
            {left.length > 0 && (
              <Text style={cardText.hint}>
                {fmtT(t('这个恢复码找不回:{wallets}。请试试你的其他恢复码。'), {
                  wallets: joinList(left),
                })}
              </Text>
            )}
            <GradientButton label={t('完成')} onPress={closeRecovery} testID="restore-done" />
            <LinkButton label={t('旧手机丢了?把它退出登录')} onPress={showDevices} />
            <Text style={[cardText.small, { marginTop: 0 }]}>
              {t(
                '如果有人可能知道旧手机的锁屏密码,请把资产转到新钱包:他还能重新登录,钱包密钥也还在那台手机上。',
              )}
            </Text>
          </>
        )
      // Only the address is handed over, because StartOver asks for an e-mail code of its own,
      // with the purpose recovery_reset.
      case 'startOver':
        return <StartOver email={account.email} onDone={closeRecovery} />
      case 'failed':
        return (
          <>
            <Text style={[cardText.title, { color: color.redInk }]}>{t('找回失败')}</Text>
            <Text style={cardText.hint}>{humanError(failure)}</Text>
            <GradientButton
              label={t('重试')}
              onPress={() => {
                // Object() allows reading a property even if null or undefined was thrown. A token
                // that is no longer accepted needs a new e-mail code, so the proof is reset as
                // well; otherwise it would still stand at its own code step. After any other error
                // the token is kept and the user only submits the recovery code again.
                const isProofOver = Object(failure).code === 'BAD_TEMP_TOKEN'
                if (isProofOver) proof.back()
                setStep(isProofOver ? 'email' : 'code')
              }}
            />
          </>
        )
    }
  }

  return (
    <AccountSheet title={t('恢复码找回')} leaveText={t('取消')} onLeave={closeRecovery}>
      <View style={S.card}>{card()}</View>
    </AccountSheet>
  )
}

type Proofs = { email: string; tempToken: string; code: string }

/**
 * Signs in and restores all wallets that belong to the recovery code. Returns the names of wallets that need
 * another code.
 */
async function restoreWallets({ email, tempToken, code }: Proofs) {
  // Undefined if nobody is signed in, and then any account may be restored. If user 7 is signed in
  // and the proof belongs to user 9, the check below throws before setSession, so the session of
  // user 7 stays as it is.
  const before = useSession.getState().user?.id
  const { token, userId } = await mpc2.call('register', { tempToken })
  if (before !== undefined && userId !== before) {
    throw new Error('恢复邮箱与当前登录账户不一致,请先退出登录再找回其他账户。')
  }
  const { setSession, loadWallet, ensureShareChecked } = useSession.getState()
  await setSession(token, userId, email)

  await mpc2.call('restoreAllV2', { userId, code })
  await markLocalPasskey(email)
  await trustContacts(userId)
  // Comes after the restore and before the checks, which go through the wallets that are in the
  // store by then.
  await loadWallet()
  const { wallets } = useSession.getState()
  await Promise.all(wallets.map(({ id }) => ensureShareChecked(id)))
  // Picks the wallets by their state after the checks, but takes their names from the list loaded
  // before.
  return keysElsewhere(useSession.getState().wallets).map(labelIn(wallets))
}
