/*
 * Runs the onboarding sheet from sign-in to wallet creation. `useOnboarding` drives sign-in and
 * the MPC wallet; `usePrivateKeyWallet` builds on that flow and takes over the content whenever it
 * has a step. Otherwise `Card` draws the main flow's step. The sheet also registers what a close
 * request does and warns if the phone has no screen lock.
 */
import { useEffect, useState } from 'react'
import { ActivityIndicator, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { color, inRow, S } from '../../ui/theme'
import { GradientButton } from '../../ui/walletKit'
import { deviceAuthAvailable } from '../lock/deviceAuth'
import { CodeForm } from '../proof/CodeForm'
import { useSession } from '../session'
import { AccountSheet, cardText, ResultCard } from '../sheetKit'
import { setOnboardingCloseHandler } from './closeHandler'
import { EmailStep } from './EmailStep'
import { PrivateKeySteps } from './PrivateKeySteps'
import { ProgressStep } from './ProgressStep'
import { type OnboardingFlow, useOnboarding } from './useOnboarding'
import { confirmLaterBackup, usePrivateKeyWallet } from './usePrivateKeyWallet'

/** The sheet for signing in, signing up and adding wallets. */
export function Onboarding() {
  const t = useT()
  const flow = useOnboarding()
  const keys = usePrivateKeyWallet(flow)
  const signedIn = useSession((session) => session.user !== null)
  const adding = useSession((session) => session.onboardingMode !== 'create')
  const closeOnboarding = useSession((session) => session.closeOnboarding)

  // True while the flow shows the new recovery phrase. The screen lock note is left out then, and
  // the registered close handler changes.
  const showsPhrase = keys.step?.name === 'pkseed'

  useEffect(() => {
    // `requestOnboardingClose` calls this handler. While the phrase is shown, it goes to
    // `confirmLaterBackup`, which receives the closing function instead of the sheet closing
    // directly.
    setOnboardingCloseHandler(
      showsPhrase ? () => confirmLaterBackup(t, closeOnboarding) : closeOnboarding,
    )
    // Without this, a request after unmounting would reach an old closure instead of the caller's
    // fallback.
    return () => setOnboardingCloseHandler(null)
  }, [showsPhrase, t, closeOnboarding])

  // The user may already be set during `signing-in`; the title stays on signing in until that step
  // ends.
  const title =
    signedIn && flow.step !== 'signing-in' ? t(adding ? '添加钱包' : '创建钱包') : t('登录 / 注册')

  // The failed step shows the error in its own card, so the sheet gets an empty one to avoid
  // showing it twice.
  return (
    <AccountSheet
      title={title}
      leaveText={t('关闭')}
      onLeave={closeOnboarding}
      error={flow.step === 'failed' ? '' : flow.error}
    >
      {!showsPhrase && <ScreenLockNote />}
      {keys.step ? (
        <PrivateKeySteps flow={keys} step={keys.step} />
      ) : (
        <Card flow={flow} signedIn={signedIn} adding={adding} onUseKeys={keys.open} />
      )}
    </AccountSheet>
  )
}

function Card(props: {
  flow: OnboardingFlow
  signedIn: boolean
  adding: boolean
  onUseKeys: () => void
}) {
  const t = useT()
  const { flow, signedIn, adding, onUseKeys } = props

  switch (flow.step) {
    case 'sign-in':
      // If the user is set while the flow is still on this step, nothing is drawn rather than
      // another sign-in form.
      if (signedIn) return null
      return flow.proof.step === 'email' ? (
        <EmailStep proof={flow.proof} />
      ) : (
        <View style={S.card}>
          <Text style={S.label}>{`${t('邮箱验证码')} (${flow.proof.email})`}</Text>
          <CodeForm proof={flow.proof} submit="验证并继续" onBack={flow.proof.back} />
        </View>
      )
    case 'signing-in':
      return (
        <View style={[S.card, { ...inRow, gap: 12 }]}>
          <ActivityIndicator color={color.primary} />
          <Text style={[cardText.title, { marginBottom: 0 }]}>{t('正在登录…')}</Text>
        </View>
      )
    case 'working':
      return <ProgressStep progress={flow.progress} />
    case 'intro':
      // A wallet is created for an account, so the intro stays empty without a user.
      return signedIn ? (
        <View style={S.card}>
          <Text style={cardText.title}>
            {t(adding ? '为账户添加一个新钱包' : '创建你的 MPC 钱包')}
          </Text>
          <Text style={cardText.hint}>
            {t(
              '将生成一组独立的多链地址(EVM / BTC / SOL / TRX 等)。私钥用 MPC 分片,完整私钥从不组装,需一次通行密钥(Face ID)确认。',
            )}
          </Text>
          <GradientButton
            label={t(adding ? '创建新钱包' : '创建钱包')}
            onPress={flow.createWallet}
            testID="onboarding-create"
          />
          <LinkButton label={t('使用私钥钱包(助记词 / 导入私钥)')} onPress={onUseKeys} />
          <Text style={S.emptyText}>
            {t(
              'MPC 钱包每次转账都需要我们的服务;私钥钱包的助记词在任何钱包 App 里都能用,但丢了就没人能找回。',
            )}
          </Text>
        </View>
      ) : null
    // Trying again calls `createWallet`, just like the button of the intro. An empty error is
    // replaced by a general text.
    case 'failed':
      return (
        <ResultCard
          title={t('创建未完成')}
          text={flow.error || t('出错了,请重试')}
          onPress={flow.createWallet}
        />
      )
  }
}

/** Warns early that a phone without a screen lock can't send payments. */
function ScreenLockNote() {
  const t = useT()
  // Starts as false, so the warning doesn't flash up before the check has answered.
  const [missing, setMissing] = useState(false)
  useEffect(() => {
    // Checked once per mount: a screen lock set up meanwhile counts only when the note mounts
    // again.
    void deviceAuthAvailable().then((available) => setMissing(!available))
  }, [])

  if (!missing) return null
  return (
    <Text style={[S.card, { fontSize: 14, lineHeight: 21, color: color.redInk }]}>
      {t(
        '这台手机没有设置锁屏:没有它不能转账,谁拿到手机都能看到你的钱包。请先在系统设置里设置锁屏密码、指纹或面容。',
      )}
    </Text>
  )
}
